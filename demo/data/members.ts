/**
 * Accounts that the demo starts with, and the shape they share. Each one spreads a common set of
 * defaults and then overrides what differs. Amounts of money are strings with two decimals, while
 * points and growth are plain numbers. An empty string means that nothing was given, as for the
 * mobile of member 3.
 */
export interface DemoMember {
  member_id: number
  username: string
  password: string
  nickname: string
  headimg: string
  mobile: string
  sex: number
  sex_name: string
  birthday: string
  balance: string
  money: string
  point: number
  commission: string
  wx_openid: string
  form_id: number
  form_record_id: number
  create_time: string
  /** When the member ended the account; empty while it is in use. */
  end_time: string
  member_level: number
  growth: number
}

/**
 * Has no `member_id`, `username`, `nickname`, `headimg`, `mobile` or `create_time`, so the
 * compiler demands these six from each entry below.
 */
const draft = {
  password: '123456', sex: 0, sex_name: '保密', birthday: '', balance: '0.00', money: '0.00', point: 0,
  commission: '0.00', wx_openid: '', form_id: 4, form_record_id: 0, end_time: '', member_level: 1, growth: 0,
}

/**
 * The spread stands first because later keys win: member 2 gets a balance of 35.00 but keeps money
 * at 0.00 and level 1.
 */
export const memberSeed: DemoMember[] = [
  {
    ...draft, member_id: 1, username: 'linxia', nickname: '林小满', headimg: 'upload/people/member-2.svg', mobile: '13812346207', wx_openid: 'openid-linxia',
    sex: 2, sex_name: '女', birthday: '1994-06-18', form_record_id: 301, balance: '156.80', money: '100.00', point: 1280, commission: '86.40', member_level: 2, growth: 2360,
    create_time: '2024-03-08 10:21:36',
  },
  {
    ...draft, member_id: 2, username: 'zhouyi', nickname: '周一航', headimg: 'upload/people/member-1.svg', mobile: '13912348802',
    sex: 1, sex_name: '男', balance: '35.00', point: 320, growth: 420, create_time: '2025-01-12 19:02:10',
  },
  {
    ...draft, member_id: 3, username: 'mimi', nickname: '米米', headimg: 'upload/people/member-3.svg', mobile: '',
    create_time: '2025-11-30 08:45:00',
  },
]
