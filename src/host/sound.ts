import { shallowRef } from 'vue'

/** The URL of the sound that is playing. Only one plays at a time. */
export const playing = shallowRef('')
let player: HTMLAudioElement | undefined

export function stopSound() {
  player?.pause()
  player = undefined
  playing.value = ''
}

/** Plays a sound. Resolves when it has ended, was stopped, or could not be played. */
export async function playSound(address: string) {
  stopSound()
  playing.value = address
  const current = (player = new Audio(address))
  const ended = new Promise<'played' | 'stopped' | 'failed'>((resolve) => {
    current.onended = () => resolve('played')
    current.onpause = () => {
      if (player !== current) resolve('stopped')
    }
    current.onerror = () => resolve('failed')
  })
  const started = await current.play().then(
    () => true,
    () => false,
  )
  const result = started ? await ended : player === current ? 'failed' : 'stopped'
  if (player === current) stopSound()
  return result
}

// Sounds stop when the app moves to the background.
document.addEventListener('visibilitychange', () => {
  if (document.hidden) stopSound()
})
