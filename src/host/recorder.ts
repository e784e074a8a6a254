import { keepFile } from './files'

export interface Recording {
  samples: Float32Array
  millisecond: number
}

export interface ActiveRecording {
  /** Ends the recording, if it is still going on. */
  stop: () => void
  /** There as soon as it has ended, whoever ended it: a call may take the microphone away. */
  recording: Promise<Recording>
}

export const canRecord = () => !!navigator.mediaDevices?.getUserMedia && 'MediaRecorder' in window

/** Speech needs no more. */
const SAMPLE_RATE = 24_000

/** Begins to record as soon as the microphone is there. */
export async function startRecording(): Promise<ActiveRecording> {
  const stream = await navigator.mediaDevices.getUserMedia({ audio: true })
  const recorder = new MediaRecorder(stream)
  const parts: Blob[] = []
  recorder.ondataavailable = ({ data }) => parts.push(data)
  const ended = new Promise<void>((resolve) => {
    recorder.onstop = () => resolve()
  })
  recorder.start()
  return {
    stop: () => {
      if (recorder.state !== 'inactive') recorder.stop()
    },
    recording: ended.then(async () => {
      stream.getTracks().forEach((track) => track.stop())
      const sound = await new OfflineAudioContext(1, 1, SAMPLE_RATE).decodeAudioData(
        await new Blob(parts).arrayBuffer(),
      )
      return { samples: sound.getChannelData(0), millisecond: Math.round(sound.duration * 1000) }
    }),
  }
}

/** Makes a file of it, and answers its path. Every browser records in a form of its own; all of them play MP3. */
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
