/** Passes the samples of the microphone to the page. Runs beside it, so that a busy page causes no gaps. */
declare class AudioWorkletProcessor {
  readonly port: MessagePort
}
declare function registerProcessor(name: string, processor: new () => AudioWorkletProcessor): void

/** Samples per message: fewer would keep the page busy with messages. */
const CHUNK = 4096

class Capture extends AudioWorkletProcessor {
  private chunk = new Float32Array(CHUNK)
  private length = 0

  process([[samples]]: Float32Array[][]) {
    if (!samples) return true
    if (this.length + samples.length > CHUNK) this.send()
    this.chunk.set(samples, this.length)
    this.length += samples.length
    return true
  }

  private send() {
    this.port.postMessage(this.chunk.slice(0, this.length))
    this.length = 0
  }
}
registerProcessor('capture', Capture)
