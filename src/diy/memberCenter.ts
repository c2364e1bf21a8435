import { getDiyInfo } from './design'

let memberCenterPath = ''

/** The member centre in force: the site may have bound another page to it. */
export async function getMemberCenterPath(): Promise<string> {
  if (memberCenterPath) return memberCenterPath
  const usual = '/app/pages/member/index'
  try {
    const { data } = await getDiyInfo({ name: 'DIY_MEMBER_INDEX' })
    return memberCenterPath = data?.page || usual
  } catch (error) {
    console.error('获取当前生效的个人中心页面路径失败', error)
    return usual
  }
}
