/** Encodes a sound as MP3. Runs in a worker, because it takes a second or two on a phone. */
import { createEncoder } from 'wasm-media-encoders/esnext'
import encoderUrl from 'wasm-media-encoders/wasm/mp3?url'

interface Sound {
  samples: Float32Array
  sampleRate: number
}

const BITRATE = 48

async function encode({ samples, sampleRate }: Sound) {
  const encoder = await createEncoder('audio/mpeg', new URL(encoderUrl, location.href).href)
  encoder.configure({ channels: 1, sampleRate, bitrate: BITRATE })
  // The encoder reuses its output buffer, so the data must be copied.
  const parts = [encoder.encode([samples]).slice(), encoder.finalize().slice()]
  return new Blob(parts, { type: 'audio/mpeg' })
}

// Rejected promises do not trigger the worker's `error` event, so report them.
addEventListener('message', ({ data }: MessageEvent<Sound>) =>
  encode(data).then((file) => postMessage(file), reportError),
)
