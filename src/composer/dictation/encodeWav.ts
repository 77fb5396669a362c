const HEADER_BYTES = 44;
const BYTES_PER_SAMPLE = 2;

/** Returns a WAV file with one channel of 16-bit samples. */
export function encodeWav(samples: Float32Array, sampleRate: number): Blob {
  const dataBytes = samples.length * BYTES_PER_SAMPLE;
  const view = new DataView(new ArrayBuffer(HEADER_BYTES + dataBytes));
  const writeText = (offset: number, text: string) => {
    for (const [index, byte] of new TextEncoder().encode(text).entries()) view.setUint8(offset + index, byte);
  };
  writeText(0, 'RIFF');
  view.setUint32(4, HEADER_BYTES - 8 + dataBytes, true);
  writeText(8, 'WAVEfmt ');
  view.setUint32(16, 16, true); // length of the format block
  view.setUint16(20, 1, true); // uncompressed
  view.setUint16(22, 1, true); // channels
  view.setUint32(24, sampleRate, true);
  view.setUint32(28, sampleRate * BYTES_PER_SAMPLE, true);
  view.setUint16(32, BYTES_PER_SAMPLE, true);
  view.setUint16(34, BYTES_PER_SAMPLE * 8, true);
  writeText(36, 'data');
  view.setUint32(40, dataBytes, true);
  for (const [index, sample] of samples.entries()) {
    const clipped = Math.max(-1, Math.min(1, sample));
    view.setInt16(HEADER_BYTES + index * BYTES_PER_SAMPLE, Math.round(clipped * 0x7fff), true);
  }
  return new Blob([view.buffer], { type: 'audio/wav' });
}

/** Resamples with linear interpolation, which is good enough for transcribing speech. */
export function resampleLinear(samples: Float32Array, fromRate: number, toRate: number): Float32Array {
  if (fromRate === toRate || samples.length === 0) return samples;
  const ratio = fromRate / toRate;
  const last = samples.length - 1;
  return Float32Array.from({ length: Math.max(1, Math.floor(samples.length / ratio)) }, (_, index) => {
    const position = index * ratio;
    const before = Math.floor(position);
    const share = position - before;
    return (samples[before] ?? 0) * (1 - share) + (samples[Math.min(before + 1, last)] ?? 0) * share;
  });
}
