// The rows of the message dictionary: the Japanese wording, which is the key, and its English text.
// An English text holds the placeholders of its key in the same order; only "File Read Error" has none. Each
// line of a text stays whole here, so that it can be searched for.
#pragma once

#include <iterator>

namespace Tarnel {

// Pairs each Japanese wording with its English text and finds the pair while the program is being
// compiled. The Japanese text serves as the key: `FindMessage` compares it with the rows and
// yields the row's index, and the same index then leads to either language. An index is just a
// position in `MessageTable`, so adding or moving a row shifts those behind it; it should not be
// written into data that outlives a build. Both pointers lead to string literals, which live as
// long as the program and must not be freed or changed. Some rows, such as "Move", have the same
// text in both columns.
struct MessageRow {
    const char *japanese, *english;
};

// clang-format off
inline constexpr MessageRow MessageTable[] = {
    // Start-up, loading screen and window title
    {"Main 初期化開始\n", "Main Initializing System\n"},
    {"ゲーム基本情報ファイル読み込み完了\n", "Game Data File Loaded\n"},
    {"24ビットカラーの画面モードでは、\r\n"
     "ウィンドウモードでの起動ができません。\r\n"
     "強制的に全画面で起動します。",
     "Window mode is unavailable\r\n"
     "in 24bit Color mode. \r\n"
     "Switching to full-screen."},
    {"ゲームデータ %s を開く鍵がありません。起動を中止します。\r\n\r\n"
     "%s に「%d=」で始まる行が必要です。",
     "The key of the game data %s is missing. The game cannot start.\r\n\r\n"
     "%s needs a line that begins with \"%d=\"."},
    {"画面モード調整", "Adjusting Display Mode"},
    {"起動に失敗しました。\r\n"
     "このゲームはすでに起動している可能性があります。\r\n\r\n"
     "※ウィンドウが見つからない場合は、システムモニターか\r\n"
     "　コマンド「pkill -KILL tarnel」でプロセスを終了してください。",
     "Failed to start-up.\r\n"
     "This game may already be running.\r\n\r\n"
     "If you cannot find its window, end the process \"tarnel\"\r\n"
     "in the system monitor or with the command: pkill -KILL tarnel"},
    {"起動に失敗しました。\r\n"
     "ウィンドウを開くことができません。\r\n\r\n %s",
     "Failed to start-up.\r\n"
     "The window cannot be opened.\r\n\r\n %s"},
    {"エラー", "Error"},
    {"起動中です、初期化処理を行っています", "Starting up, initializing system"},
    {"サウンドフォントが見つかりませんでした。\r\n"
     "MIDI再生なしで起動します。",
     "No sound font was found.\r\n"
     "The game starts without MIDI playback."},
    {"初期化失敗", "Initialization failed"},
    {"タイトル処理開始\n", "Title processing started\n"},
    {"□ ", "|"},
    {"■ ", "/"},
    {"前回の起動失敗を検知しました。\r\n"
     "このあと起動に失敗した場合は、【ゲームを閉じた後】、\r\n"
     "ゲームのフォルダにある「Game.ini」を開き、\r\n"
     "「SoftModeFlag」の行を「SoftModeFlag=1」に書き替えてください。",
     "The last start of this game failed.\r\n"
     "If this one fails too, close the game,\r\n"
     "open \"Game.ini\" in the game's folder\r\n"
     "and change the line \"SoftModeFlag\" to \"SoftModeFlag=1\"."},
    {"以下のゲームデータのフォルダが見つかりませんでした、起動を中止します。\r\n\r\n"
     " %s",
     "The following game data folder could not be found, abort startup.\r\n\r\n"
     " %s"},
    {"以下のゲームデータはゲームフォルダの外へのリンクです。\r\n"
     "開くには、起動コマンドの最後に「-f Data」を付けて下さい。起動を中止します。\r\n\r\n"
     " %s",
     "The following game data is a link that leads out of the game's folder.\r\n"
     "To open it, add \"-f Data\" to the end of the command that starts the game. Abort startup.\r\n\r\n"
     " %s"},
    {"以下のゲームデータの読み込みに失敗しました。起動を中止します。\r\n\r\n"
     " %s",
     "Failed to read the following game data. Abort startup.\r\n\r\n"
     " %s"},
    {"以下のゲームデータが古すぎるバージョンで読み込めないか、\r\n"
     "ゲームデータと認識できませんでした。起動を中止します。\r\n\r\n"
     " %s",
     "The following game data could not be read or recognized as game data due to too old versions. Abort startup.\r\n\r\n"
     " %s"},
    {"以下の2つの暗号化データの種類が異なります。\r\n"
     "暗号化のバージョンが統一されていなければデータを読み込むことはできません。\r\n"
     "起動を中断します。\r\n\r\n"
     " %s\r\n\r\n"
     " %s",
     "The following two types of encrypted data are different Data cannot be read unless the encryption versions are unified.\r\n"
     "Startup has been aborted.\r\n\r\n"
     " %s\r\n\r\n"
     " %s"},
    {"以下の暗号化データは、現在の Tarnel では\r\n"
     "動作させられない未知のバージョンのため読み込めません。\r\n"
     "起動を中断します。\r\n\r\n"
     " %s",
     "The following encrypted data has an unknown version\r\n"
     "that this Tarnel cannot run.\r\n"
     "Startup has been aborted.\r\n\r\n"
     " %s"},
    {"以下の暗号化データは、古すぎるフォーマットのため\r\n"
     "読み込むことができませんでした。\r\n"
     "起動を中断します。\r\n\r\n"
     " %s",
     "The following encrypted data could not be read,\r\n"
     "because its format is too old.\r\n"
     "Startup has been aborted.\r\n\r\n"
     " %s"},
    {"<TITLE><TITLE_PLUS>　 <SOFT>　 F4:画面変更 / F8:情報変更",
     "<TITLE><TITLE_PLUS>   <SOFT>   F4:Change Display / F8:Change Info"},
    {"【ソフトウェアモード】", "[Software Mode]"},
    {"%s が見つかりません", "Cannot find  %s"},

    // Game.ini, input names, replay, error report and test-play tools
    {"%sに書き込めませんでした。\r\n"
     "アクセス権限などをご確認下さい。",
     "Unable to write to %s\r\n"
     "Please check access permissions."},
    {"書き込みエラー", "Writing Error"},
    {"変換しようとしたチップ番号 [%d]", "Chip Number changed [%d]"},
    {"チップ番号変換に失敗しました、開発者に連絡してください",
     "Failed to convert a chip number. Please contact the developer."},
    {"左Shift", "Left Shift"},
    {"右Shift", "Right Shift"},
    {"左Ctrl", "Left Ctrl"},
    {"右Ctrl", "Right Ctrl"},
    {"←", "←"},
    {"↑", "↑"},
    {"→", "→"},
    {"↓", "↓"},
    {"左Alt", "Left Alt"},
    {"右Alt", "Right Alt"},
    {"リプレイデータが終了しました", "The replay data has ended"},
    {"シード読込 %d", "Seed Load  %d"},
    {"乱数シードが違います 保存=%d 現在=%d", "Random Seed differs Saved=%d Current=%d"},
    {"ERROR:キー設定(キーボード)で範囲外(100～355外)の値を与えました",
     "ERROR: Key setting (keyboard): the given value is out of range (not 100 to 355)"},
    {"ERROR:キー設定(パッド)で範囲外(301～308外)の値を与えました",
     "ERROR: Key setting (pad): the given value is out of range (not 301 to 308)"},
    {"ボタン1", "Button 1"},
    {"ボタン2", "Button 2"},
    {"ボタン3", "Button 3"},
    {"ボタン4", "Button 4"},
    {"ボタン5", "Button 5"},
    {"ボタン6", "Button 6"},
    {"ボタン7", "Button 7"},
    {"ボタン8", "Button 8"},
    {"ボタン9", "Button 9"},
    {"ボタン10", "Button 10"},
    {"ボタン11", "Button 11"},
    {"ボタン12", "Button 12"},
    {"ボタン13", "Button 13"},
    {"ボタン14", "Button 14"},
    {"ボタン15", "Button 15"},
    {"Meiryo", "MS Gothic"},
    {"■ピクチャ詳細一覧 (上下キー・ホイールでページ切り替え / キャンセル･Ctrlで抜ける）",
     "* Picture Details (Up/Down or wheel: change page / Cancel or Ctrl: exit)"},
    {"中心", "Center"},
    {"中央下", "Bottom center"},
    {"中央上", "Top center"},
    {"左上", "Top left"},
    {"左下", "Bottom left"},
    {"右上", "Top right"},
    {"右下", "Bottom right"},
    {"■ID: %d / X:%d Y:%d [%s] サイズ=X:%d Y:%d / %s%s", "*ID: %d / X:%d Y:%d [%s] Size=X:%d Y:%d / %s%s"},
    {"ファイル:", "File:"},
    {"文字列:", "String:"},
    {"ウィンドウ:", "Window:"},
    {"■ID: %d / 左上[%d,%d] 右上[%d,%d] 左下[%d,%d] 右下[%d,%d] / %s%s",
     "*ID: %d / LU[%d,%d] RU[%d,%d] LB[%d,%d] RB[%d,%d] / %s%s"},
    {"自由変形:", "Free transform:"},
    {"　不透明度:%d / 角度:%d / 拡大率 横%d％ 縦%d％ /動作フレーム:残%d(ディレイ:%d)",
     "  Opacity:%d / Angle:%d / Zoom X%d％ Y%d％ /Frame:rest %d (Delay:%d)"},
    {" コモン", " Common"},
    {"行 ", " (line) "},
    {"　最後に[表示]したEv 【%s】 /  最後に[移動]したEv 【%s】",
     "  Final [Show] Ev [%s] / Final [Move] Ev [%s]"},
    {"■■■■  %d / %d ■■■■", "****  %d / %d ****"},
    {"Ev%d CommonEv%d %d行", "Ev%d CommonEv%d index%d"},
    {"■通常変数-----", "* Normal Variables-----"},
    {"■V%d-%.2i:%5d(%s)", "* V%d-%.2i:%5d(%s)"},
    {"■文字列変数---", "* String Variables---"},
    {"●S%.2i:%s(%s)", "* S%.2i:%s(%s)"},
    {"■ｼｽﾃﾑ変数-----", "* System Variables-----"},
    {"★Sys%.2i:%5d(%s)", "* Sys%.2i:%5d(%s)"},
    {"■ｼｽﾃﾑ文字列(読み取り専用)---", "* System Strings (read only)---"},
    {"※SysS%.2i:%s(%s)", "* SysS%.2i:%s(%s)"},
    {"デバッグウィンドウの内容をDebugLog.txtにセーブしました",
     "Saved the contents of the debug window to DebugLog.txt"},
    {"【注意】テストプレイ時はShiftを押しながらF11で全画面化になります（【非テストプレイ時】ならF11だけで全画面化です！）",
     "[Note] In test play, Shift + F11 switches to full screen (outside test play, F11 alone does)!"},
    {"・マップファイル", "- Map files"},
    {"・タイルセット設定", "- Tile set settings"},
    {"・ユーザデータベース・システムデータベース", "- User database and system database"},
    {"・コモンイベント", "- Common events"},
    {"以上のファイルを最新版に更新しています。",
     "The files above are being reloaded in their latest version."},
    {"※可変データベースは更新されませんのでご注意下さい。",
     "* Please note that the variant database is not updated."},
    {"スクリーンショット撮影中です、しばらくお待ち下さい", "Taking a screenshot, please wait"},
    {"スクリーンショットを撮影しました", "Took a screenshot"},
    {"■", "@"},
    {"★", "*"},
    {"FPS[描画%d=%I64d.%I64dms<%s>/内部%d]ﾏｳｽX%d Y%d/ｽﾌﾟﾗｲﾄ%d枚 [(%d.%dk)Ev処理]=%s",
     "FPS[Screen%d=%I64d.%I64dms<%s>/Inner%d]MouseX%d Y%d/Sprite%d [(%d.%dk)Ev time]=%s"},
    {"[描画FPS%d/内部FPS%d] [%s(F5で変更)]　 F8:情報変更",
     "[ScreenFPS%d/InnerFPS%d] [%s(Change w/ F5)]   F8:Change Info"},
    {"[描画FPS%d/内部FPS%d] [%s(F5で変更)]　 F8:情報変更 / F9:カーソルロック[%s]",
     "[ScreenFPS%d/InnerFPS%d] [%s(Change w/ F5)]   F8:Change Info / F9:Mouse Lock[%s]"},
    {"低スペック用/ガクガク", "Low spec/Choppy"},
    {"中スペック用/ノーマル", "Mid spec/Normal"},
    {"高スペック用/なめらか", "High spec/Smooth"},
    {"[デバッグデータ]　　[ピクチャ %d(画像数%d)] ｽﾌﾟﾗｲﾄ数 %d / [音声数 %d]",
     "[Debug Data]    [Picture %d(Res%d)] Sprite num %d / [Vol  %d]"},
    {"[読込ピクチャ]", "[Loaded Pictures]"},
    {"[読込サウンド]", "[Loaded Sounds]"},
    {"[読込スプライト]", "[Loaded Sprites]"},
    {"[実行中並列コモン]", "[Parallel Commons]"},
    {"[実行中イベント]", "[Running Events]"},
    {"<%s%s%s%s %d行>", "<%s%s%s%s %dLine>"},
    {" ｺﾓﾝ", " Common"},
    {"処理地点:【", "Processing: ["},
    {"マップEv %d ", "MapEv %d "},
    {"コモンEv %d ", "CommonEv %d "},
    {"行 %d 】", "Live %d] "},
    {"Start=%d\n"
     "SoftModeFlag=%d\n"
     "WindowModeFlag=%d\n"
     "SEandBGM=%d  # 0:SE･BGMなし 1:SEのみ 2:BGMのみ 3:SE+BGMあり\n"
     "FrameSkip=%d\n"
     "Proxy=%s\n"
     "ProxyPort=%s\n"
     "ScreenShotFlag=%d\n"
     "F12_Reset=%d\n"
     "Display_Number=%d\n"
     "Old_DirectX_Use=%d\n"
     "ClipBoard_Use=%d\n"
     "MainText_to_ClipBoard=%d\n"
     "SelectedText_to_ClipBoard_F2=%d\n",
     "Start=%d\n"
     "SoftModeFlag=%d\n"
     "WindowModeFlag=%d\n"
     "SEandBGM=%d  # 0:No Sound 1:Only SE 2:Only BGM 3:SE+BGM ON\n"
     "FrameSkip=%d\n"
     "Proxy=%s\n"
     "ProxyPort=%s\n"
     "ScreenShotFlag=%d\n"
     "F12_Reset=%d\n"
     "Display_Number=%d\n"
     "Old_DirectX_Use=%d\n"
     "ClipBoard_Use=%d\n"
     "MainText_to_ClipBoard=%d\n"
     "SelectedText_to_ClipBoard_F2=%d\n"},
    {"Game.iniに書き込めませんでした。\r\n"
     "アクセス権限などをご確認下さい。",
     "Cannot write to Game.ini \r\n"
     "Check Access Permission settings."},
    {";", ";"},
    {":", ":"},
    {",", ","},

    // Data files, databases, variables and saves
    {"ファイル %s が改竄されたか、破損している可能性があります。\n"
     "ファイル名を変更しました。",
     "The file %s may be corrupted or missing. The file has been renamed."},
    {"読み込みエラー", "Read Error"},
    {"整数をコモンセルフの文字列域に代入しようとしました",
     "Attempted to store an integer in a string slot of common self variables"},
    {"エラー：以下の変数の保存領域が確保されていません、通常変数のサイズを%d個に増やしてください",
     "Error: the following variables are unsecured, please increase the normal variable size by %d"},
    {"エラー：以下の変数の保存領域が確保されていません、予備変数%dのサイズを%d個に増やしてください",
     "Error: the following variables are unsecured, please increase the size of reserve variables %d to %d"},
    {"格納先 %d", "Storage loc  %d"},
    {"可変DBの「変数」を格納すべき場所に「文字列変数」を代入しようとしました",
     "Attempted to store a string variable in a place of the Variant DB that holds a variable"},
    {"ユーザDBの「変数」を格納すべき場所に「文字列変数」を代入しようとしました",
     "Attempted to store a string variable in a place of the User DB that holds a variable"},
    {"システムDBの「変数」を格納すべき場所に「文字列変数」を代入しようとしました",
     "Attempted to store a string variable in a place of the System DB that holds a variable"},
    {"格納先 %d 代入値 %d  変数処理:エラー、代入できません",
     "Storage loc %d  Substitute  %d  Variable Process error, unable to replace"},
    {"格納先IDが1500000～1600000[旧ｺﾓﾝｲﾍﾞﾝﾄｾﾙﾌ変数指定]です､格納できません",
     "The storage ID is 1500000 to 1600000 [old common self variables], nothing can be stored there"},
    {"文字列をコモンセルフの整数域に代入しようとしました",
     "Attempted to store a string in an integer slot of common self variables"},
    {"可変DBの「変数」を格納すべき場所に「文字列」を代入しようとしました",
     "Attempted to store a string in a place of the Variant DB that holds a variable"},
    {"ユーザDBの「変数」を格納すべき場所に「文字列」を代入しようとしました",
     "Attempted to store a string in a place of the User DB that holds a variable"},
    {"システムDBの「変数」を格納すべき場所に「文字列」を代入しようとしました",
     "Attempted to store a string in a place of the System DB that holds a variable"},
    {"格納先 %d 代入値「%s」  文字列操作：「文字列」を格納すべき場所に「変数」を代入しようとしました",
     "Storage loc %d Substitute [%s]  String operation： assigned a variable in place to store the string"},
    {"読込先IDが1500000～1600000[旧ｺﾓﾝｲﾍﾞﾝﾄｾﾙﾌ変数]です、読み込めません",
     "The ID to read is 1500000 to 1600000 [old common self variables], it cannot be read"},
    {"「変数」呼び出し時の呼び出しIDが不適切です => ID %d",
     "Call ID at the time of the call variables is inappropriate => ID %d"},
    {"【セーブエラー】", "[Save Error]"},
    {"異なるゲーム「%s」のセーブデータをロードしようとしました。セーブファイル名を変更します",
     "Attempted to load save data from a different game [%s]"},
    {"ファイル 「%s」 を削除して下さい", "Please delete file [%s]"},
    {"[セーブ処理] ﾃｽﾄ専用ｴﾗｰ:絶対ｱﾄﾞﾚｽ指定か上位ﾌｫﾙﾀﾞ指定(..)が行われています。",
     "[Save process] Test error specify the absolute address specified level folder(..)"},
    {"ゲームフォルダ外部にはファイル出力できません。", "cannot output file to external game folder."},
    {"不要なデータを削除して、ファイル容量を増やしてください",
     "Please delete unnecessary files to clear space."},
    {"セーブ処理エラー：ハードディスク容量が足りませんでした",
     "Save error: not enough space on the hard disk"},
    {"セーブデータが破損しています", "Save data is corrupted."},
    {"エラー：このファイルはセーブデータとして読み込めないため、値を書き込めません",
     "ERROR: This file cannot be read as save data, so no value can be written into it."},
    {"[セーブ処理] ﾃｽﾄ専用ｴﾗｰ:セーブ番号 %d の格納先 %d には値を保存できません。",
     "[Save] Test play only: save number %d cannot keep a value at address %d."},
    {"以下のセーブデータへの変更を保存できませんでした。\r\n"
     "ディスクの空き容量とアクセス権限をご確認下さい。\r\n%s",
     "The changes to the following save data could not be written.\r\n"
     "Please check the free disk space and the file access permissions.\r\n%s"},
    {"セーブデータが破損しています、.brokenファイルに置き換えました",
     "Save data is corrupted. Save data has been renamed."},
    {"マップならびに可変DB情報が保存されていないセーブデータをロードしました、ゲームを終了します",
     "Loaded save data with no map or Variant DB saved, game will be terminated."},
    {"ERROR -1番目以下のデータを読みに行っています", "ERROR: data at position -1 or below is being read"},
    {"エラー：セーブデータが保存できませんでした、ファイルのアクセス権限を確認してください",
     "ERROR: Saved data could not be saved, please check file access permissions."},
    {"×NoData", "×NoData"},
    {"×LoopError", "×LoopError"},
    {"なし", "No"},
    {"マップファイル名が設定されていないマップに移動しようとしました。",
     "Attemtped to move to map without map file name."},
    {"マップファイル %s がありません", "Map file name %s not present"},
    {"エラー：マップデータ %s が破損しているか、\r\n"
     "マップファイル形式ではありません。",
     "Error: Map Data %s is corrupted\r\n"
     "or is not in the correct format."},
    {"マップ移動エラー", "Map move error"},
    {"コモンイベントファイルの読み込みに失敗しました。\r\n"
     "データのバージョンが違う可能性があります、最新ツールでロードしてください。",
     "Failed to read common event file. \r\n"
     "Data version may be different. Download newest tools."},
    {"読み込み失敗", "Read Failure"},
    {"コモンイベントデータの読み込みに失敗しました", "Failed to read Common event deta."},
    {"DB初期化:初期化しようとしたタイプ番号%dがありません",
     "DB Initialization: Cannot find initialized Type Number %d"},
    {"DB初期化:初期化しようとしたデータ番号 %d はマイナスです",
     "DB Initialization: Cannot initialized Data Number %d"},
    {"このDBにタイプ%dは存在しません、対象DBを間違えていないかご確認下さい",
     "Type %d cannot be located in this DB. Confirm this is the correct DB."},
    {"【%s】エラー：存在しないタイプ番号 %d を読みに行っています",
     "[%s] ERROR: Non-existant Type Number  %d is being read."},
    {"ユーザDB", "User DB"},
    {"可変DB", "Variant DB"},
    {"システムDB", "System DB"},
    {"【%s】エラー：タイプ %d に存在しないデータ番号 %d を読みに行っています",
     "[%s] ERROR: In type %d, the non-existent data number %d is being read"},
    {"【%s】タイプ %d データ番号%d 項目%d(Max%d種)", "[%s] Type %d Data %d Item %d (Max %d)"},
    {"エラー：存在しない内容番号を読みに行っています", "Error: a non-existent item number is being read"},
    {"データベースファイル読み込みに失敗、強制終了します。\n\r\n\r"
     "%s\r\n"
     "のファイルがあるか確認してください",
     "Failed to read database file. Shutting down.Check for file \n\r\n\r"
     "%s\r\n"},
    {"データベースファイル\n"
     "%sが\n"
     "破損しているか、バージョンが古い可能性があります。",
     "Database file \n"
     "%s is corrupted ot an older version."},
    {"データファイル %s がありません", "Cannot find data file %s"},
    {"タイルセットのロードに失敗しました、ファイル破損の可能性があります",
     "Failed to load tile set. The file may be corrupted."},
    {"タイルセットデータの読み込みに失敗しました", "Failed to load tile set data."},
    {"新規ゲーム名", "New Game Name"},
    {"基本情報データ %s が見つかりません。\r\n\r\n"
     "以下のどちらかの理由が考えられます。\r\n\r\n"
     "・ファイルが存在しない。\r\n"
     "・暗号化ファイルとTarnelのバージョンが異なる。",
     "Cannot locate basic info data %s.\r\n"
     "The following are possible reasons.\r\n"
     "* The file is missing.\r\n"
     "* The version of the encrypted file and Tarnel are different."},
    {"基本情報データ Game.dat が破損しているか、この実行ファイルが古くて読み込めません",
     "Basic info data Game.dat is corrupted."},
    {"編集されたゲームデータのバージョンよりTarnelのバージョンの方が\r\n"
     "古いため、クラッシュする可能性があります。\r\n"
     "その場合は新しいTarnelを使用してください。\r\n\r\n"
     "ゲームデータのバージョン:%s\r\n"
     "Tarnelのバージョン:%s",
     "The game data was edited with a newer version than this Tarnel,\r\n"
     "so the game may crash.\r\n"
     "If it does, please use a newer Tarnel.\r\n\r\n"
     "Game data version: %s\r\n"
     "Tarnel version: %s"},
    {"ゲーム側がクリップボード情報を要求しています。\r\n\r\n"
     "クリップボード情報を送信しても問題ありませんか？\r\n"
     "「いいえ」にするとこのプレイ中はクリップボード情報を渡しません。",
     "The game is requesting clipboard information.\r\n"
     "Is it safe to send clipboard information ?\r\n"
     "If you choose No, the game will not pass clipboard information during this play."},
    {"確認", "Confirmation"},
    {"ゲーム基本設定とコモンイベントの編集時バージョンの整合性がとれませんでした。\r\n"
     "コモンイベントファイルが読み込めません、起動を中止します。",
     "The game basic settings and the version of the common event were not consistent when editing the common event.\r\n"
     "Common Event file cannot be loaded, abort startup."},
    {"【DBアクセスエラー】 対象のセーブデータ内に可変DBが存在しません！",
     "[DB Access Error] There is no Variant DB in the save data!"},
    {"※Tips:「セーブデータへの書き込み」機能で無から作成したセーブデータには可変DBが保存されません",
     "* Tip: save data that \"Write to save data\" created from nothing does not hold the Variant DB"},
    {"コモンイベントファイル \"%s\"が破損しています。", "Exception : \"%s\" is broken."},
    {"新しい実行ファイルで生成されたセーブデータをロードしようとしました。\n"
     "読み込めないためセーブファイル名を変更します。",
     "This save data was written by a newer version of the program.\n"
     "It cannot be read, so the save file will be renamed."},
    {"このセーブデータは別の実行ファイルで作られたため、読み込めません。",
     "This save data was made by a different build of the program and cannot be read."},

    // Event commands, interpreter limits and downloads
    {"ｺﾓﾝ%d/", "Common%d/"},
    {"%d行]", "%dline]"},
    {"DB操作：データ番号がマイナスです！ => データ %d", "DB operation: data number is negative! => Data %d"},
    {"マップEvのセルフ変数に格納しようとしましたが、呼出元マップEvがありませんでした => %d",
     "Attempted to store in a variable of the map self Ev, caller does not have the mapEv => %d "},
    {"1フレームあたりの処理が500万回を越えました！ 無限ループに入った疑いがあります",
     "More than 5 million steps were processed in one frame! This may be an infinite loop"},
    {"1フレームの処理時間が %d msになっています、1フレームの処理はなるべく%dms以下にしてください",
     "The processing time of one frame is %d ms. Please try to keep the processing time of one frame under %d ms."},
    {"Ev%d Common%d Line%d DBの存在しない部分を読みに行こうとしました",
     "Ev%d Common%d Line%d Attempt to read a part that does not exist in the DB"},
    {"子インタプリタ　Ev%d Common%d Line%d DBの存在しない部分を読みに行こうとしました",
     "Attempted to load interpreter in non-existant DB Ev%d Common%d Line%d"},
    {"エラー：[変数操作] 格納先の内容が文字列なのに数値を格納しようとしました",
     "Error: [Variable operation] Attempted to store a number where a string is held"},
    {"格納したい場合は、「右辺の左」にだけ、数値を格納して下さい",
     "To store it anyway, give the number only on the left of the right side"},
    {"変数操作エラー：右辺１に999999以下の場所を読み込もうとしました > %d",
     "Variable operation error: attempted to read the following locations: 1 of 999 999 of the right side > %d"},
    {"変数操作エラー：右辺２に999999以下の場所を読み込もうとしました > %d",
     "Variable operation error: attempted to read the following locations: 2 of 999 999 of the right side > %d"},
    {"変数操作エラーD：999999以下の場所に格納しようとしました > %d",
     "Variable operation error D: attempted to store in a location of 999999 or below > %d"},
    {"[文字列操作] ﾃｽﾄ専用ｴﾗｰ:絶対ｱﾄﾞﾚｽ指定か上位ﾌｫﾙﾀﾞ指定(..)が行われています。",
     "[String operation] Test play error: an absolute path or a parent folder (..) is given."},
    {"[文字列操作] テスト専用エラー:書き込み先が空欄です。ファイル出力しませんでした。",
     "[String operation] Test play error: the file to write is left empty. No file was written."},
    {"エラー：ゲームフォルダ外部にはファイル出力/読込はできません([./]も使えません)",
     "Error: files outside the game folder cannot be written or read ([./] cannot be used either)"},
    {"【文字列操作】Basicdataと名の付くフォルダ内に.datや.projectファイルを出力することはできません。",
     "[String operation] .dat and .project files cannot be written to a folder named Basicdata."},
    {"【文字列操作】指定されたフォルダが存在しません。",
     "[String operation] The given folder does not exist."},
    {"フォルダが存在しないか、アクセス制限されている可能性があります",
     "The folder may not exist, or access to it may be restricted"},
    {"【テキスト出力】 ファイルを出力できませんでした。", "[Text output] Could not write the file."},
    {"[文字列操作] ﾃｽﾄ専用ｴﾗｰ:フォルダのファイルリスト取得では",
     "[String operation] Test play error: when listing the files of a folder,"},
    {"先頭に「/」を入れても機能しません。", "a \"/\" at the beginning has no effect."},
    {"【合成音声】＜エラー＞ Kelv RPGエディターVer2.00より、合成音声機能は使用できなくなりました。",
     "[Speech synthesis] <Error> Speech synthesis is no longer available since Kelv RPG Editor Ver2.00."},
    {"この処理は実行されません。", "This command will not be executed."},
    {"【エラー】イベントの一時消去：コモンイベントを一時消去することはできません。",
     "[ERROR] Temporary event erasure: common events cannot be erased."},
    {"コモンイベント %d [%s]", "common event  %d [%s]"},
    {"存在しないコモンEv%dを呼び出そうとしました", "Aattempted to call non-existant commonEv %d"},
    {"【テストプレイ専用エラー】", "[Test Play Error]"},
    {"存在しないマップEv%d,ページ%dを呼び出そうとしました", "Attempted to call non-existant MapEv%d Pagev%d"},
    {"【エラー】並列イベント中では.commonファイルの読み込みはできません。",
     "[ERROR] .common files cannot be loaded in a parallel event."},
    {"【テストプレイ専用メッセージ】.commonファイル読み込み機能は2.00でサポート対象外になりました。",
     "[Test Play Message] Loading .common files is no longer supported since 2.00."},
    {"正常動作は保証できませんのでご了承ください", "Please understand that it may not work correctly"},
    {"コモン挿入：500階層以上呼び出そうとしています！処理を見直してください。",
     "Insert common event: calls are nested 500 levels deep or more! Please review your events."},
    {"【エラー】コモンイベント呼び出しが500階層を超えたため、以下のイベントは呼び出されませんでした。",
     "[ERROR] Common event calls are nested more than 500 levels deep, the following event was not called."},
    {"【DB操作】 以下のタイプ名は存在しません", "[DB operation] The following type name does not exist"},
    {"【DB操作】 タイプ%d  には以下のデータ名は存在しません",
     "[DB operation] the data name does not exist in type%d "},
    {"【DB操作】 タイプ%d データ%d には以下の項目名は存在しません",
     "[DB operation] The following item does not exist in Type %d Data %d"},
    {"DB操作：タイプ番号がマイナスです！", "DB operation: type number is negative!"},
    {"DB操作：内容番号がマイナスです！", "DB operation: item number is negative!"},
    {"DB書込 ERROR1：変数を格納すべき場所に文字列を代入しようとしました",
     "DB Write ERROR1: Attempted to store a string in a place for a variable"},
    {"DB書込 ERROR2：文字列を格納すべき場所に変数を代入しようとしました",
     "DB Write ERROR2: Attempted to store a variable in a place for a string"},
    {"DB書込 ERROR3.5：変数を格納すべき場所に文字列を代入しようとしました",
     "DB Write ERROR3.5: Attempted to store a string in a place for a variable"},
    {"DB書込 ERROR4：文字列を格納すべき場所に変数を代入しようとしました",
     "DB Write ERROR4: Attempted to store a variable in a place for a string"},
    {"DB書込 ERROR5：変数を格納すべき場所に文字列を代入しようとしました",
     "DB Write ERROR5: Attempted to store a string in a place for a variable"},
    {"DB読込 ERROR6：文字列を格納すべき場所に変数を代入しようとしました",
     "DB Read ERROR6: Attempted to store a variable in a place for a string"},
    {"代入先 %d", "Substitute  %d"},
    {"DB読込 ERROR7：変数を格納すべき場所に文字列を代入しようとしました (データ名を%dに)",
     "DB Read ERROR7: Attempted to substitute string in variable storage (data name to %d)"},
    {"DB読込 ERROR7：変数を格納すべき場所に文字列を代入しようとしました (項目名を%dに)",
     "DB Read ERROR7: Attempted to substitute string in variable storage (item name to %d)"},
    {"可変DB タイプ%d", "Variant DB type%d"},
    {"ｼｽﾃﾑDB タイプ%d", "System DB type%d"},
    {"ユーザDB タイプ%d", "User DB type%d"},
    {"DB読込 ERROR：読み込もうとしたタイプ番号が存在しません ",
     "DB Read ERROR: The type number to read does not exist"},
    {"代入先 %d 代入元 %d", "Sub dest %d Sub loc %d"},
    {"DB読込 ERROR7：変数を格納すべき場所に文字列を代入しようとしました (%dを%dに)",
     "DB Read Error7:  Attempted to substitute string in variable storage (from %d to %d)"},
    {"DB操作：CSV読み書き　データベース指定がおかしいです",
     "DB operation: CSV read/write: the given database is wrong"},
    {"DB操作：データの挿入/抜き取り　CDB以外のデータベース操作はできません",
     "DB operation: Insert/remove data: only the CDB can be operated on"},
    {"前のインターネット接続が未終了です、以下のURLに接続できませんでした",
     "The previous internet connection has not finished, could not connect to the following URL"},
    {"キャラ操作エラー：「0」人目以下の値が指定されました",
     "Character operation error: party member \"0\" or below was given"},
    {"キャラ操作エラー：「7」人目以上の値が指定されました",
     "Character operation error: party member \"7\" or above was given"},
    {"この指定は「1」人目以上でなければなりません", "The party member must be \"1\" or above"},
    {"この指定は「6」人目以下でなければなりません", "The party member must be \"6\" or below"},
    {"「このイベント」のID番号のイベントが見つかりません。",
     "Cannot find the event with the ID number of \"This event\"."},
    {"スクリーンショットの保存に失敗しました.", "Failed to save the screenshot."},
    {"ファイルのコピーに失敗しました。", "Failed to copy the file."},
    {"Dataフォルダ内の操作、または上位フォルダ(../)や(./)の指定はできません。",
     "Operations in the Data folder, parent folders (../) and (./) are not allowed."},
    {"上位フォルダ(../)のファイルは操作できません。", "Files in parent folders (../) cannot be operated on."},
    {"【変数操作+】ﾃｽﾄﾌﾟﾚｲ専用ｴﾗｰ：指定した「位置」は画面外です (動作は可、このｴﾗｰは1度だけ表示されます)",
     "[Variable operation+] Test play error: the given position is outside the map (it works; shown only once)"},
    {"指定した位置 X %d Y %d  （マップ限界 X %d  Y %d）",
     "Specified position X %d Y %d (map limit X %d Y %d)"},
    {"【文字列操作】処理に失敗しました。ファイル読み込み時の文字コードが違う可能性があります(内部処理はUTF-8)",
     "[String operation] Failed. The file may have been read with a wrong character code (not UTF-8)"},
    {"【エラー】クラッシュの危険があるため、並列実行イベント内でのロードはできません！",
     "[ERROR] Loading is not possible in a parallel event, as the game might crash!"},
    {"URLにファイル名が指定されていません", "The URL does not give a file name"},
    {"ネット接続エラー：一時ファイルが作成できませんでした",
     "Network connection error: could not create a temporary file"},
    {"アクセス制限などの設定をご確認ください", "Please check access restrictions and similar settings"},
    {"ファイル %s のダウンロードに失敗しました", "Failed to download file %s"},
    {"ファイル %s のダウンロードが途中中断されてしまいました", "Download of file %s was interrupted"},
    {"公式サイトのURLには接続できません", "公式サイトのURLには接続できません"},
    {"DB読込 ERROR7：変数を格納すべき場所に文字列を代入しようとしました (タイプ名を%dに)",
     "DB読込 ERROR7：変数を格納すべき場所に文字列を代入しようとしました (タイプ名を%dに)"},
    {"[ダウンロード] ﾃｽﾄ専用ｴﾗｰ:絶対ｱﾄﾞﾚｽ指定か上位ﾌｫﾙﾀﾞ指定(..)が行われています。",
     "[ダウンロード] ﾃｽﾄ専用ｴﾗｰ:絶対ｱﾄﾞﾚｽ指定か上位ﾌｫﾙﾀﾞ指定(..)が行われています。"},
    {"# PictureWatch=> %d <%s>", "# PictureWatch=> %d <%s>"},
    {"# 開始 ﾋﾟｸﾁｬ番号監視 %d", "# Start monitoring  Pic %d"},
    {"# 終了 ﾋﾟｸﾁｬ番号監視 %d", "# End monitoring  Pic %d"},
    {"New", "New"},
    {"Move", "Move"},
    {"Delete", "Delete"},
    {"Effect", "Effect"},
    {"Delay Reset", "Delay Reset"},
    {"D", "D"},
    {"# ValWatch=>  %d = %s", "# ValWatch=> %d=%s"},
    {"# 開始 変数監視=> %d", "# Start monitoring Val=> %d"},
    {"# 停止 変数監視=> %d", "# End monitoring Val=> %d"},
    {"* ValWatch機能が使われているためコモンイベント高速化「オフ」で起動します。",
     "* ValWatch is in use, so the game starts with common event acceleration OFF."},
    {"【ダウンロード】「http://」または「https://」から始まるURL以外を開くことはできません。",
     "[Download] Only URLs that begin with \"http://\" or \"https://\" can be opened."},
    {"[ダウンロード] ZIPファイルの中身が大きすぎるため展開できませんでした。",
     "[Download] The ZIP file was not unpacked: its contents are too large."},
    {"【エラー】文字列が長すぎるため、格納されませんでした。", "[Error] A string has grown too long and was not stored."},
    {"[ダウンロード] ファイルがダウンロードできませんでした。以下のファイルが読み取り専用になっていないかご確認下さい。",
     "[Download] The file could not be downloaded. Please check whether the following file is read-only."},
    {"起動エラー", "Startup Error"},
    {"この処理はここでは使用できません。", "This request cannot be used here."},

    // Map, characters, tiles, panorama and fog
    {"エラー：キャラクター%dをマップ外[X%d Y%d](Map%d)に場所移動させようとしました",
     "Error: Attempted to move character [%d] out of map[X%d Y%d](Map%d)"},
    {"強制的にマップ内におさめます、このマップ最大位置は[%d,%d]です",
     "Forced onto map. This mape location is [%d,%d]"},
    {"【警告】エディットにより、これから表示しようとしているマップのイベント数が、セーブ時より少なくなっています！",
     "[Warning] After editing, the map about to be shown has fewer events than when the game was saved!"},
    {"安全のため、この後、マップを再移動するなどして、マップの再読み込みを行ってください。",
     "To be safe, please leave this map and enter it again, so that it is reloaded."},
    {"このままイベントを起動させると、IDズレや強制終了エラーが発生する可能性があります",
     "If events are started as they are, IDs may be shifted or the game may shut down"},
    {"[動作指定]ではコモンセルフ変数を利用できません。",
     "[Move route] Common self variables cannot be used."},
    {"[動作指定]主人公あるいは仲間に対してはセルフ変数を利用できません。",
     "[Move route] Self variables cannot be used for the player or party members."},
    {"基本タイルセットの横サイズが%dピクセルになっていません！ => 横%dピクセル",
     "The standard tile set horizontal size is not %d pixels! => Horizontal %d Pixels"},
    {"このままでは強制終了の可能性があります。", "The game may shut down if this is left as it is."},
    {"「タイルセット設定」で適切なタイル用ファイルを選択してください",
     "Please choose a suitable tile file in \"Tile set settings\""},
    {"オートタイル「%s」が既定値より小さいサイズです！ => 横%d x 縦%dピクセル(既定 %d x %d)",
     "The auto-tile [%s] is smaller than the set size! => W%d x H%d Pixels (Set %d x %d)"},
    {"　=>　タイルID %d 　座標(レイヤー%d X:%d Y:%d)", "  =>  TitleID %d   Coordinate(Layer %d X:%d Y:%d)"},
    {"【エラー】", "[ERROR]"},
    {"存在しないタイル番号でマップを表示しています、指定箇所を今使用中のチップで上書きしてください",
     "The map shows a non-existent tile number, please overwrite the given place with a chip now in use"},
    {"遠景画像%d番に変更されましたが、画像がありません！",
     "changed bg image to %d , but there is no picture!"},
    {"遠景画像が変更されましたが、以下の画像はありません！",
     "bg image was changed, but the following picture does not exist!"},
    {"変更された遠景画像が、１画面以上のサイズになっていません！ > 横%d 縦%d (必須 %dx%d以上)",
     "bg image was changed, but is not the size of more than one screen!  > W%d H%d (Neeed above %dx%d)"},
    {"このままでは正常に表示されません、画像のサイズを１画面分に増やしてください",
     "It cannot be shown correctly, please enlarge the image to the size of one screen"},
    {"フォグ画像%d番に変更されましたが、画像がありません！",
     "changed to fog image %d, but picture cannot be found!"},
    {"フォグ画像が変更されましたが、以下の画像はありません！",
     "fog image was changed, but the following picture does not exist!"},
    {"変更されたフォグ画像が、１画面以上のサイズになっていません！ > 横%d 縦%d (必須 %dx%d以上)",
     "The revised fog image is not larger than one screen! > W%d H%d (Neeed above %dx%d)"},
    {"重ねキャラチップのサイズがベースと異なります！ > 横%d 縦%d (ベース %d x %d)",
     "The size of the overlaid character chip differs from the base! > width%d height%d (base %d x %d)"},

    // Pictures, message text, fonts and sound
    {"ファイル読み込みエラー", "File read error"},
    {"システムデータベース タイプ10「ウィンドウ画像」、データ2の",
     "System database type 10 \"Window images\", data 2:"},
    {"選択肢カーソル指定の「縦分割数」が[画像サイズ/3]を超えています！",
     "the vertical split of the choice cursor is larger than [image size / 3]!"},
    {"「縦分割数」を減らしてください。一部環境でゲームが強制終了する可能性があります。",
     "Please lower the vertical split. On some systems the game may shut down."},
    {"次の文字がキャッシュできませんでした。サイズを小さくしてください =>　文字「%s」 フォントサイズ %d",
     "The next character could not be cached => Character [% s] font size %d"},
    {"【ピクチャ表示】ファイル読み込みエラー", "[Show picture] File read error"},
    {"分割数が画像サイズより大きすぎます！ 横%d分割 縦%d分割  サイズX=%d Y=%d",
     "Vertical split is larger than disply size! W%d split H%d split Size X=%d Y=%d"},
    {"[ﾃｽﾄ時専用ｴﾗｰ] ﾋﾟｸﾁｬ %d が分割数(ｻｲｽﾞ)0以下です！ > 横%d 縦%d",
     "[Test Error] Picture %d has vertical split(size) below 0! > W%d H%d"},
    {"ディレイを使用していた場合は↓と位置が変わることがあります",
     "If a delay was used, the position may differ from the one below"},
    {"【エラー】ﾋﾟｸﾁｬ %d の分割数が10000個以上です！ > 横%d 縦%d",
     "[ERROR] Number of divisions of the pictures% d is greater than or equal to 10,000!  > W%d H%d "},
    {"このピクチャは表示されません。分割数は1万個以内にしてください！",
     "This picture will not be shown. Please keep the number of divisions to 10,000 or less!"},
    {"総スプライト数が32000を超えました！　これ以上は正常に表示されません。表示中のピクチャや、ピクチャの分割数を減らしてください",
     "More than 32000 sprites! No more can be shown correctly. Please reduce the pictures or their divisions"},
    {"[ピクチャ表示] <TRI-?\?\?>で入力可能な?\?\?は DOWN,LEFT,RIGHT,UP のみです",
     "[Show picture] In <TRI-?\?\?>, ?\?\? can only be DOWN, LEFT, RIGHT or UP"},
    {"[ピクチャ表示]対応する図形モードがありません　＞　", "[Show picture] There is no such shape  >  "},
    {"選択例一覧=>[<SQUARE><LINE><TRI-?\?>(?\?=UP/DOWN/LEFT/RIGHT) <CIRCLE><GRADX-999-000><GRADY-911-119>]",
     "Choices=>[<SQUARE><LINE><TRI-?\?>(?\?=UP/DOWN/LEFT/RIGHT) <CIRCLE><GRADX-999-000><GRADY-911-119>]"},
    {"ｴﾗｰ【ピクチャ】パターン番号が大きすぎます！ >ID%d パターン%d(Max%d)",
     "Error [Picture] Pattern number is too large! > ID%d Pattern %d(Max%d)"},
    {"※ディレイが設定されていた場合は、↓の位置とは異なります",
     "* If a delay was set, the position differs from the one below"},
    {"[ピクチャ表示] 10000枚以上のピクチャを同時表示しようとしています！　クラッシュの危険性があります！",
     "[Show picture] Attempted to show 10000 pictures or more at once! The game might crash!"},
    {"%s を読み込みましたが画像データにできませんでした。メモリ不足の疑いがあります。",
     "Loaded %s but could not convert to image data. Suspect insufficient memory."},
    {"ｼｽﾃﾑDBﾀｲﾌﾟ%d-%d:%s が見つかりません", "Cannot find System DB Type %d-%d:%s"},
    {"ｼｽﾃﾑDBﾀｲﾌﾟ%d-%d のファイル名を読み込もうとしましたが空欄です。ファイル名を設定してください。",
     "Attempted to load empty file name for System DB Type ﾟ%d-%d. Check file name."},
    {"音声ファイル読み込みエラー", "Sound file read error"},
    {"音声ファイル読み込みエラー　SEにMIDIが設定されています",
     "Sound file read error: a MIDI file is set as SE"},
    {"音声ファイル読み込みエラー  BGSにMIDIが設定されています",
     "Sound file read error: a MIDI file is set as BGS"},
    {"[初期化]MIDIファイル Type%d-%d:%s が見つかりません\n",
     "[Initialize] Cannot locate MIDI file type %d-%d:%s \n"},
    {"MIDI読み込みエラー", "MIDI read error"},
    {"サウンドデータを正常に読み込めませんでした", "The sound data could not be read correctly"},
    {"ｻｳﾝﾄﾞ:ﾌｧｲﾙ「%s」は画像ファイルの可能性があります", "It is possible that sound file [%s] is an image."},
    {"音声ファイル読み込みエラー　強制終了の可能性があります",
     "Sound file read error. The game may shut down"},
    {"ｻｳﾝﾄﾞ:ﾌｧｲﾙ「%s」が見つかりません\n", "Cannot locate sound file [%s]\n"},
    {"【ERROR】 ファイル[ %s ]が正常に読み込めませんでした。",
     "[ERROR] File [ %s ] could not be read correctly."},
    {"■エラー:「%s」が見つかりません\n", "ERROR: Cannot find [%s]\n"},
    {"■LoadGraphic error:以下のファイルが見つかりません",
     "LoadGraphic error: Cannot find the following file"},
    {"ファイル読み込みエラー　※このままプレイを続行すると強制終了の恐れがあります",
     "File read error * The game may shut down if you go on playing"},
    {"【アクセスエラー】ファイルにアクセスできませんでした。 ", "[Access Error] Could not access the file."},
    {"ファイルが破損しているか、未対応の画像形式の可能性があります。",
     "The file may be damaged, or an image of an unknown format."},
    {"■ReLoadGraphic error:ファイル %s が見つかりません\n"
     "%s",
     "ReLoadGraphic ERROR: Cannot locate file %s \n"
     "%s"},
    {"■ファイル %s (分割 %d,%d)が見つかりません\n", "File Read Error"},
    {"＠後に数字だけでなく、文字が入っている可能性があります",
     "There may be letters, not only digits, after the @"},
    {"エラー：\\v[の「]」が見つかりません", "Error: cannot find the \"]\" of \\v["},
    {"エラー：\\v?の「]」が見つかりません", "Error: cannot find the \"]\" of \\v?"},
    {"エラー：\\selfの「]」が見つかりません", "Error: cannot find the \"]\" of \\self"},
    {"エラー：\\cselfの「]」が見つかりません", "Error: cannot find the \"]\" of \\cself"},
    {"エラー：\\sysの「]」が見つかりません", "Error: cannot find the \"]\" of \\sys"},
    {"エラー：\\?dbの「]」が見つかりません", "Error: cannot find the \"]\" of \\?db"},
    {"エラー：\\sの「]」が見つかりません", "Error: cannot find the \"]\" of \\s"},
    {"エラー：\\sysSの「]」が見つかりません", "Error: cannot find the \"]\" of \\sysS"},
    {"エラー：\\cの「]」が見つかりません", "Error: cannot find the \"]\" of \\c"},
    {"指定色 > %d", "Specified color  > %d"},
    {"エラー：\\cの[]内は9999以下までしか受け付けません", "Error: \\c[ ] takes only numbers up to 9999"},
    {"エラー：\\fontの「]」が見つかりません", "Error: cannot find the \"]\" of \\font"},
    {"エラー：\\fontの[ ]内の値が0～3の範囲を超えています",
     "Error: the value in \\font[ ] is out of the range 0 to 3"},
    {"エラー：\\fの「]」が見つかりません", "Error: cannot find the \"]\" of \\f"},
    {"エラー：\\mの「]」が見つかりません", "Error: cannot find the \"]\" of \\m"},
    {"エラー：\\-の数値が-100～100の範囲を超えています",
     "Error: the value of \\- is out of the range -100 to 100"},
    {"エラー：\\-の「]」が見つかりません", "Error: cannot find the \"]\" of \\-"},
    {"エラー：\\spの「]」が見つかりません", "Error: cannot find the \"]\" of \\sp"},
    {"エラー：\\spaceの「]」が見つかりません", "Error: cannot find the \"]\" of \\space"},
    {"エラー：\\iの「]」が見つかりません", "Error: cannot find the \"]\" of \\i"},
    {"エラー：\\mxの「]」が見つかりません", "Error: cannot find the \"]\" of \\mx"},
    {"エラー：\\myの「]」が見つかりません", "Error: cannot find the \"]\" of \\my"},
    {"エラー：\\axの「]」が見つかりません", "Error: cannot find the \"]\" of \\ax"},
    {"エラー：\\ayの「]」が見つかりません", "Error: cannot find the \"]\" of \\ay"},
    {"エラー：\\wE[の「]」が見つかりません", "Error: cannot find the \"]\" of \\wE["},
    {"エラー：\\cE[の「]」が見つかりません", "Error: cannot find the \"]\" of \\cE["},
    {"エラー：\\cS[の「]」が見つかりません", "Error: cannot find the \"]\" of \\cS["},
    {"エラー：\\isize[の「]」が見つかりません", "Error: cannot find the \"]\" of \\isize["},
    {"エラー：\\bx[の「]」が見つかりません", "Error: cannot find the \"]\" of \\bx["},
    {"エラー：\\f+[の「]」が見つかりません", "Error: cannot find the \"]\" of \\f+["},
    {"エラー：\\pic[の「]」が見つかりません", "Error: cannot find the \"]\" of \\pic["},
    {"■LoadGraphic error:動画ファイルは読み込めません", "LoadGraphic error: movie files cannot be read"},
};
// clang-format on

void ThisTextHasNoRowInMessageTable(); // has no body: its name is the compiler's message

// The row of a text. A text without a row is a compile error.
consteval int FindMessage(const char* japanese) {
    // Runs from the top and returns the first row whose key is equal, so a second row with the
    // same key would never be found. The comparison covers every byte, including line breaks,
    // spaces and placeholders: "Main 初期化開始\n" gives 0, but the same words without the "\n" don't
    // match that row. Neighbouring literals are one string to the compiler, so a key of several
    // lines must be given with all its "\r\n". The builtin is used because `std::strcmp` can't be
    // called in a constant expression. The search costs nothing while the game runs, as the
    // function is `consteval`; the text must therefore be known at compile time.
    for (int row = 0; row < int(std::size(MessageTable)); ++row)
        if (__builtin_strcmp(MessageTable[row].japanese, japanese) == 0) return row;
    // Reached only when no row matched. The called function is not `constexpr`, so evaluating the
    // call ends the constant evaluation with an error that quotes its name; a search that succeeds
    // returns earlier and never evaluates it. The -1 behind the comma only gives the statement the
    // `int` that the function has to return, and no caller ever receives it. Defining the function
    // as `constexpr` would remove the error and let -1 through as an index.
    return ThisTextHasNoRowInMessageTable(), -1;
}

} // namespace Tarnel
