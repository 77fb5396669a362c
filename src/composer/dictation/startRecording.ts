import { errorMessage } from '../../../common/errorMessage';
import { encodeWav, resampleLinear } from './encodeWav';

const SAMPLE_RATE = 16_000;
const BLOCK_SAMPLES = 4096;
const MAX_SECONDS = 600;

export interface RecordingHandle {
  /** `stop` and `cancel` may be called at any time and more than once. */
  stop(): void;
  cancel(): void;
  /** The finished WAV file. Empty if nothing was recorded. Rejects if there is no microphone, or no access to it. */
  blob: Promise<Blob>;
}

/** Records from the microphone until `stop` is called, for ten minutes at most. */
export function startRecording({ onLevel }: { onLevel?: (level: number) => void } = {}): RecordingHandle {
  let resolve: (recording: Blob) => void = () => {};
  let reject: (reason: Error) => void = () => {};
  const blob = new Promise<Blob>((...settle) => {
    [resolve, reject] = settle;
  });
  const blocks: Float32Array[] = [];
  let sampleCount = 0;
  let isStopped = false;
  let sampleRate = SAMPLE_RATE;
  let release = () => {};

  function finish(isCancelled: boolean) {
    if (isStopped) return;
    isStopped = true;
    release();
    const isEmpty = isCancelled || sampleCount === 0;
    const samples = isEmpty ? null : resampleLinear(join(blocks, sampleCount), sampleRate, SAMPLE_RATE);
    resolve(samples ? encodeWav(samples, SAMPLE_RATE) : new Blob([], { type: 'audio/wav' }));
  }

  async function record() {
    const stream = await navigator.mediaDevices.getUserMedia({
      audio: { channelCount: 1, echoCancellation: true, noiseSuppression: true },
    });
    const stopTracks = () => {
      for (const track of stream.getTracks()) track.stop();
    };
    release = stopTracks;
    if (isStopped) return stopTracks();

    const context = createAudioContext();
    release = () => {
      stopTracks();
      void context.close();
    };
    sampleRate = context.sampleRate;
    const processor = context.createScriptProcessor(BLOCK_SAMPLES, 1, 1);
    processor.onaudioprocess = ({ inputBuffer }) => {
      if (isStopped) return;
      // Copied, because the browser reuses the buffer for the next block.
      const block = inputBuffer.getChannelData(0).slice();
      blocks.push(block);
      sampleCount += block.length;
      onLevel?.(Math.sqrt(block.reduce((sum, sample) => sum + sample * sample, 0) / block.length));
      if (sampleCount > MAX_SECONDS * sampleRate) finish(false);
    };
    context.createMediaStreamSource(stream).connect(processor);
    // The browser only processes blocks if there is a connection to the output.
    processor.connect(context.destination);
  }

  record().catch((error: unknown) => {
    if (isStopped) return;
    isStopped = true;
    release();
    reject(new Error(`Microphone access denied: ${errorMessage(error)}`, { cause: error }));
  });
  return { blob, stop: () => finish(false), cancel: () => finish(true) };
}

function createAudioContext(): AudioContext {
  try {
    return new AudioContext({ sampleRate: SAMPLE_RATE });
  } catch {
    // Some sound systems support only their own sample rate. The recording is converted at the end.
    return new AudioContext();
  }
}

function join(blocks: readonly Float32Array[], sampleCount: number): Float32Array {
  const joined = new Float32Array(sampleCount);
  let offset = 0;
  for (const block of blocks) {
    joined.set(block, offset);
    offset += block.length;
  }
  return joined;
}
