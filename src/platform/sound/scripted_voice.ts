import type { Voice } from './voice'

/** Says one text at a time, until `finish` is called. */
export class ScriptedVoice implements Voice {
  readonly heard: string[] = []
  /** The text that is being read out. */
  now: string | undefined
  isThere = true
  finish = () => {}

  speaks = async () => this.isThere
  say = (text: string) =>
    new Promise<void>(end => {
      this.heard.push(text)
      this.now = text
      this.finish = () => {
        this.now = undefined
        end()
      }
    })
  hush = () => {
    this.heard.push('hush')
    this.finish()
  }
}
