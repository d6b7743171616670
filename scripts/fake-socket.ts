/** Replaces the browser's WebSocket in unit tests. The test opens it, sends messages and closes it. */
export class FakeSocket extends EventTarget {
  static readonly OPEN = 1
  /** All sockets so far, in order. A test empties the list first. */
  static all: FakeSocket[] = []

  readonly url: string
  readyState = 0
  readonly sent: unknown[] = []
  closedWith: unknown[] = []

  constructor(url: string) {
    super()
    this.url = url
    FakeSocket.all.push(this)
  }
  send(text: string) {
    this.sent.push(JSON.parse(text))
  }
  close(...how: unknown[]) {
    this.closedWith = how
    this.lose()
  }
  open() {
    this.readyState = 1
    this.dispatchEvent(new Event('open'))
  }
  lose() {
    this.readyState = 3
    this.dispatchEvent(Object.assign(new Event('close'), { code: 1006 }))
  }
  receive(frame: unknown) {
    this.dispatchEvent(Object.assign(new Event('message'), { data: JSON.stringify(frame) }))
  }
}
