/*
 * Keeps one list of cards of several kinds, which are told apart by `key`. A filter picks the
 * cards of a kind but hands out the list's own records, so a receiver noted on such a record is
 * noted in the list too.
 */
import type { CardKey } from './memberCards'
import { moment, worldState, type Call, type DemoMember } from './kit'

/** A card that whoever has its number and password activates. 林小满 has them to give away. */
export interface CardSecret {
  key: CardKey
  /** Each kind counts its own. */
  id: number
  owner: number
  card_no: string
  password: string
  card: number
  plan: number
  used: boolean
  expired: boolean
  /** Opens it through a link. */
  share_code: string
  receiver: { name: string, mobile: string, time: string } | null
}

/**
 * `more` is spread last and so overrides any default. The share code comes from the id alone (1
 * gives "gift", 4 gives "gift4") and repeats from kind to kind, so it identifies a card only
 * together with `key`.
 */
const secret = (key: CardKey, id: number, card_no: string, password: string, plan: number, more: Partial<CardSecret> = {}): CardSecret =>
  ({ key, id, owner: 1, card_no, password, card: 1, plan, used: false, expired: false, share_code: id === 1 ? 'gift' : `gift${id}`, receiver: null, ...more })

const received = (name: string, mobile: string, days: number) => ({ name, mobile, time: moment(days) })

export const cardSecrets = worldState(() => [
  secret('svip_card', 1, 'SV202700016', '582046', 2),
  secret('svip_card', 2, 'SV202700017', '913374', 1, { receiver: received('阿澈', '137****5520', -2) }),
  secret('svip_card', 3, 'SV202700011', '270658', 1, { used: true, expired: true, receiver: received('老周家的金毛', '135****0917', -64) }),
  secret('ai_member_card', 1, 'AM202700027', '739105', 12),
  secret('ai_member_card', 2, 'AM202700028', '460812', 12, { used: true, receiver: received('爱晒太阳的糯米团和她的三只猫', '136****2248', -20) }),
  secret('ai_member_card', 3, 'AM202700019', '385520', 11, { expired: true }),
  ...Array.from({ length: 9 }, (_, index) => secret('ai_member_card', index + 4, `AM2027000${index + 40}`, String(204_816 + index * 7331), 12)),
  secret('ai_point_card', 1, 'AP202700038', '164283', 32),
])

export const secretsOf = (call: Call, key: CardKey) => cardSecrets(call).filter(secret => secret.key === key)

/**
 * The first receiver stays: `??=` makes a second call change nothing. The middle of the mobile is
 * masked, 13800001234 becoming 138****1234.
 */
export function receive(secret: CardSecret, { nickname, mobile }: DemoMember) {
  secret.receiver ??= { name: nickname, mobile: mobile.replace(/(\d{3})\d{4}/, '$1****'), time: moment() }
}
