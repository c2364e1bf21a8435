interface Colors {
  isShow?: boolean
  bgColor?: string
  opacity?: number | string
  textColor?: string
  rounded?: number | string
}

/** What an activity's header hands over, from its design and its activity. */
export interface ActivityEffectsProps {
  /** The settings of the header itself. */
  settings: {
    barrage?: Colors
    music?: Colors & { discImage?: string }
    specialEffects?: { isShow?: boolean; num?: number | string }
  }
  /** Who bought last, as the server tells it. */
  buyers?: { member_id?: number; create_time?: string | null; member?: { nickname?: string; headimg?: string } | null }[]
  /** The path of the music. */
  music?: string | null
  /** The key of the effect. */
  effect?: string | null
  /** Whose pictures rain. */
  feature: 'friend_help' | 'pintuan' | 'seckill'
}
