// The first filter of a graph, which offers a byte source. It pushes no data: the next filter pulls the bytes
// that it needs through `D_IAsyncReader`. Only a pin that asks for this interface can connect.
#pragma once

#include "library/mediagraph/base/BasePin.h"
#include "library/mediagraph/source/AsyncReadWorker.h"

namespace ReRuv {

class D_CAsyncReader;

class D_CAsyncOutputPin final : public D_CBasePin, public D_IAsyncReader {
public:
    D_CAsyncOutputPin(D_CAsyncReader& owner, D_CAsyncStream& byteSource);

    HRESULT NonDelegatingQueryInterface(InterfaceId id, void*& out) override;
    HRESULT Connect(D_IPin& receiver, const AM_MEDIA_TYPE* type) override;
    HRESULT ProposeMediaType(int index, AM_MEDIA_TYPE& type) override;
    HRESULT ValidatePeer(D_IPin& other) override;
    HRESULT AcceptsMediaType(const AM_MEDIA_TYPE& type) override;
    HRESULT FinishConnection(D_IPin&) override { return askedForReader ? S_OK : E_FAIL; }
    HRESULT ReleaseConnection() override;
    HRESULT EndOfStream() override { return S_OK; }

    HRESULT RequestAllocator(D_IMemAllocator& preferred, ALLOCATOR_PROPERTIES& properties,
                             Ref<D_IMemAllocator>& actual) override;
    HRESULT Request(D_IMediaSample& sample, uintptr_t cookie) override;
    HRESULT WaitForNext(uint32_t milliseconds, Ref<D_IMediaSample>& sample, uintptr_t& cookie) override;
    HRESULT SyncReadAligned(D_IMediaSample& sample) override;
    HRESULT SyncRead(int64_t position, std::span<uint8_t> buffer) override {
        return worker.SyncRead(position, buffer);
    }
    int64_t Length(int64_t* available = nullptr) override { return source.ByteLength(available); }
    HRESULT BeginFlush() override { return worker.BeginFlush(); }
    HRESULT EndFlush() override { return worker.EndFlush(); }

private:
    HRESULT DecodeRequest(D_IMediaSample& sample, AsyncReadRequest& request);

    D_CAsyncReader& reader;
    D_CAsyncStream& source;
    AsyncReadWorker worker{source};
    std::atomic<bool> askedForReader = false;
};

class D_CAsyncReader : public D_CBaseFilter {
public:
    // `source` must outlive the reader. If `type` has no subtype, the next filter may choose any.
    D_CAsyncReader(D_CAsyncStream& source, AM_MEDIA_TYPE type, D_IUnknown* outerObject = nullptr);

    int PinCount() override { return 1; }
    D_CBasePin* PinAt(int index) override { return index == 0 ? &output : nullptr; }
    virtual HRESULT ConnectOutput(D_IPin& receiver, const AM_MEDIA_TYPE* type) {
        return output.D_CBasePin::Connect(receiver, type);
    }

    const AM_MEDIA_TYPE mediaType;

private:
    D_CAsyncOutputPin output;
};

class D_CMemReader final : public D_CAsyncReader {
public:
    using D_CAsyncReader::D_CAsyncReader;
    HRESULT Register() override { return S_OK; }
    HRESULT Unregister() override { return S_OK; }
};

std::unique_ptr<D_CMemReader> CreateMemReader(D_CMemStream& source, const AM_MEDIA_TYPE& type);

// Opens a file in a folder or an archive; null when it doesn't exist.
Ref<D_CAsyncReader> CreateFileReader(std::string_view path);

} // namespace ReRuv
