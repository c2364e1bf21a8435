import { createTicket } from '@/utils/async'

/** The state of a page's first read. Hold it in `reactive`. */
export class PageLoader<Value> {
  state: 'loading' | 'empty' | 'success' | 'failed' = 'loading'
  value: Value | null = null
  errorText = ''
  private readonly runs = createTicket()

  /** A read that gives null leaves the page empty. */
  constructor(private readonly read: () => Promise<Value | null>, private readonly failureText = '页面暂时无法读取，请重试。') {}

  async load(): Promise<Value | null> {
    const isLatest = this.runs.take()
    this.state = 'loading'
    this.errorText = ''
    let value: Value | null = null
    let failed = false
    try {
      value = await this.read()
    } catch {
      failed = true
    }
    if (!isLatest()) return value
    this.value = value
    this.errorText = failed ? this.failureText : ''
    this.state = failed ? 'failed' : value === null ? 'empty' : 'success'
    return value
  }

  retry() {
    return this.load()
  }
}
