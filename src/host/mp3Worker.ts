/** Makes an MP3 file of a sound, beside the page: that takes a second or two on a phone. */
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
  // What it gives back it writes over the next time.
  const parts = [encoder.encode([samples]).slice(), encoder.finalize().slice()]
  return new Blob(parts, { type: 'audio/mpeg' })
}

// Only what is reported reaches the page as an error of the worker.
addEventListener('message', ({ data }: MessageEvent<Sound>) =>
  encode(data).then((file) => postMessage(file), reportError),
)
