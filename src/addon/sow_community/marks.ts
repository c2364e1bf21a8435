import { type LoginIdentity, takeIdentity } from '@/stores/identity'

/** What a member likes or follows. `on` is their last word, `held` what the server has. */
interface Mark {
  /** Whose word it is. */
  login: LoginIdentity
  on: boolean
  held: boolean
  /** When it changed last, counted in changes. */
  at: number
  sending?: Promise<void>
}

const marks = new Map<string, Mark>()
let changes = 0

/** What the former member has said of it is nothing to the next one. */
function markOf(name: string) {
  const mark = marks.get(name)
  return mark?.login.holds() ? mark : undefined
}

/** Take it before a list is read: what the member says after that counts more than what the list brings. */
export const markMoment = () => changes

/** The member's last word, where an answer to a question of `moment` can't know it. */
export function lastWord(name: string, moment: number): boolean | undefined {
  const mark = markOf(name)
  return mark && (mark.sending || mark.at > moment) ? mark.on : undefined
}

export interface MarkWays {
  /** Draws it wherever it stands; it may be so already. */
  show(on: boolean): void
  send(on: boolean): Promise<unknown>
}

/**
 * Sets a mark such as "like:12". It shows at once; quick taps are sent one after the other, and only where they change
 * what the server has. Without the server's word it goes back. True when it stands in the end.
 */
export async function setMark(name: string, on: boolean, { show, send }: MarkWays): Promise<boolean> {
  const mark = markOf(name) ?? { login: takeIdentity(), on, held: !on, at: 0 }
  marks.set(name, mark)
  if (!mark.sending) mark.held = !on
  say(on)
  await (mark.sending ??= settle())
  return mark.login.holds() && mark.on === on

  function say(word: boolean) {
    mark.on = word
    mark.at = ++changes
    show(word)
  }

  async function settle() {
    try {
      while (mark.on !== mark.held) {
        const sent = mark.on
        await send(sent)
        mark.held = sent
      }
    } catch {
      // The request client has told the member.
      if (mark.login.holds()) say(mark.held)
    } finally {
      mark.at = ++changes
      mark.sending = undefined
    }
  }
}
