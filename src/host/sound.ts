import { shallowRef } from 'vue'

/** The address of the sound that is being played; one at a time. */
export const playing = shallowRef('')
let player: HTMLAudioElement | undefined

export function stopSound() {
  player?.pause()
  player = undefined
  playing.value = ''
}

/** Plays a sound and answers how that ended: to its end, by somebody, or not at all. */
export async function playSound(address: string) {
  stopSound()
  playing.value = address
  const mine = (player = new Audio(address))
  const ended = new Promise<'played' | 'stopped' | 'failed'>((resolve) => {
    mine.onended = () => resolve('played')
    mine.onpause = () => {
      if (player !== mine) resolve('stopped')
    }
    mine.onerror = () => resolve('failed')
  })
  const started = await mine.play().then(
    () => true,
    () => false,
  )
  const how = started ? await ended : player === mine ? 'failed' : 'stopped'
  if (player === mine) stopSound()
  return how
}

// Nobody listens to an app that has been put away.
document.addEventListener('visibilitychange', () => {
  if (document.hidden) stopSound()
})
