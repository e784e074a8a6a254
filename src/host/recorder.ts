import captureUrl from './captureWorklet.ts?worker&url'
import { keepFile } from './files'

export interface Recording {
  samples: Float32Array<ArrayBuffer>
  millisecond: number
}

export interface ActiveRecording {
  /** Stops the recording if it is still running. */
  stop: () => void
  /** Resolves when the recording has ended. A phone call ends it, too, because it takes the microphone away. */
  recording: Promise<Recording>
}

export const canRecord = () => !!navigator.mediaDevices?.getUserMedia && 'AudioWorkletNode' in window

/** Sufficient for speech. */
const SAMPLE_RATE = 24_000

/** Starts recording once the microphone is available. */
export async function startRecording(): Promise<ActiveRecording> {
  const stream = await navigator.mediaDevices.getUserMedia({ audio: true })
  const context = new AudioContext()
  const release = () => {
    stream.getTracks().forEach((track) => track.stop())
    context.close()
  }
  const chunks: Float32Array[] = []
  try {
    await context.audioWorklet.addModule(captureUrl)
    const capture = new AudioWorkletNode(context, 'capture', { channelCount: 1, channelCountMode: 'explicit' })
    capture.port.onmessage = ({ data }) => chunks.push(data)
    // Its output is silent, but browsers run only what leads to the speaker.
    context.createMediaStreamSource(stream).connect(capture).connect(context.destination)
    // Never resolves on computers without an audio output.
    context.resume()
  } catch (error) {
    release()
    throw error
  }
  let stop!: () => void
  const ended = new Promise<void>((resolve) => {
    stop = resolve
  })
  stream.getTracks().forEach((track) => track.addEventListener('ended', () => stop()))
  return {
    stop,
    recording: ended.then(() => {
      release()
      return resampled(chunks, context.sampleRate)
    }),
  }
}

/** Joins the chunks and converts them to `SAMPLE_RATE`, which differs from the microphone's. */
async function resampled(chunks: Float32Array[], sampleRate: number): Promise<Recording> {
  const length = chunks.reduce((sum, chunk) => sum + chunk.length, 0)
  const seconds = length / sampleRate
  const target = new OfflineAudioContext(1, Math.ceil(seconds * SAMPLE_RATE), SAMPLE_RATE)
  const sound = target.createBuffer(1, length, sampleRate)
  let start = 0
  for (const chunk of chunks) {
    sound.getChannelData(0).set(chunk, start)
    start += chunk.length
  }
  const source = target.createBufferSource()
  source.buffer = sound
  source.connect(target.destination)
  source.start()
  return { samples: (await target.startRendering()).getChannelData(0), millisecond: Math.round(seconds * 1000) }
}

/** Converts a recording to an MP3 file, which all browsers can play, and returns its path. */
export async function toMp3({ samples }: Recording) {
  const worker = new Worker(new URL('./mp3Worker.ts', import.meta.url), { type: 'module' })
  try {
    return keepFile(
      await new Promise<Blob>((resolve, reject) => {
        worker.onmessage = ({ data }: MessageEvent<Blob>) => resolve(data)
        worker.onerror = reject
        worker.postMessage({ samples, sampleRate: SAMPLE_RATE })
      }),
      '语音.mp3',
    )
  } finally {
    worker.terminate()
  }
}
