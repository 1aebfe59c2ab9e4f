// Runs on the audio thread: hands the microphone's samples to the page as 16-bit PCM, 100 ms at a time.

const CHUNK_SAMPLES = 1600;

class PcmChunks extends AudioWorkletProcessor {
  chunk = new Int16Array(CHUNK_SAMPLES);
  filled = 0;

  process(inputs) {
    for (const sample of inputs[0]?.[0] ?? []) {
      this.chunk[this.filled++] = Math.max(-32768, Math.min(32767, Math.round(sample * 32768)));
      if (this.filled === CHUNK_SAMPLES) {
        this.port.postMessage(this.chunk); // posts a copy
        this.filled = 0;
      }
    }
    return true;
  }
}

registerProcessor('pcm-chunks', PcmChunks);
