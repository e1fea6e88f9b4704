// The real sound services without a sound card, for one test: both write what they play into a file.
#pragma once

#include "authoring/TemporaryFolder.h"

#include <alsa/asoundlib.h>

#include <cstdlib>
#include <fstream>
#include <string>

namespace TestSupport {

class EnvironmentSetting {
public:
    EnvironmentSetting(const char* given, const std::string& value) : name(given) {
        if (const char* old = std::getenv(given)) before = old;
        setenv(name, value.c_str(), 1);
    }
    ~EnvironmentSetting() { before.empty() ? unsetenv(name) : setenv(name, before.c_str(), 1); }

private:
    const char* name;
    std::string before;
};

// The ALSA card takes only integer samples and has no clock, so it plays silence as fast as it can. Zero
// bytes are removed from the recording.
class RecordedAudio {
public:
    RecordedAudio() {
        std::ofstream(folder.path + "/cards.conf") << R"(pcm.hwRecorder {
            type linear
            slave { format S16_LE pcm { type file file "|tr -d '\\000' >)"
                                                   << path << R"(" format raw slave.pcm { type null } } }
            hint { show on description "recorder" }
        })";
        snd_config_update_free_global();
    }
    ~RecordedAudio() { snd_config_update_free_global(); }

    const Authoring::TemporaryFolder folder;
    const std::string path = folder.path + "/played";

private:
    const EnvironmentSetting driver{"SDL_AUDIODRIVER", "disk"}, file{"SDL_DISKAUDIOFILE", path};
    const EnvironmentSetting cards{"ALSA_CONFIG_PATH", folder.path + "/cards.conf"};
};

} // namespace TestSupport
