import { isDenied, type LocationFailure } from './locateDevice'

const PERMISSION = '请允许访问位置权限（系统设置 → 应用权限 → 位置）'
const SWITCHED_OFF = '请开启手机定位服务'
const TIMED_OUT = '定位超时：手机暂时没有定位信号，请到窗边/户外重试，或手动填写地点'
const UNAVAILABLE = '位置信息不可用，请手动填写地点'
const BROKEN_SERVICES = '手机定位服务不可用（Google 服务异常），请检查系统定位开关'

/** The keys are the error codes of browsers, and the last digits of the phone plug-in's codes. */
const BY_CODE: Partial<Record<string, string>> = {
  1: PERMISSION,
  2: UNAVAILABLE,
  3: TIMED_OUT,
  '0002': UNAVAILABLE,
  '0003': PERMISSION,
  '0007': SWITCHED_OFF,
  '0009': '请开启手机定位服务（当前网络定位与定位开关都关闭）',
  '0010': TIMED_OUT,
  '0014': '手机定位服务需要修复（Google 服务），请按系统提示处理或检查定位开关',
  '0015': BROKEN_SERVICES,
  '0016': '定位设置异常，请确认手机定位已开启后重试',
  '0017': '请开启手机定位服务（当前网络定位与定位开关都关闭）',
  '0018': 'App 未声明定位权限，请更新到最新版本',
}

const BY_WORDS: [RegExp, string][] = [
  [/in time|timeout|超时/i, TIMED_OUT],
  [/not enabled|disabled|location services/i, SWITCHED_OFF],
  [/google play services/i, BROKEN_SERVICES],
  [/unavailable|不可用/i, UNAVAILABLE],
]

/** What the user can do about a missing position. */
export function locationErrorMessage(failure: LocationFailure): string {
  const text = BY_CODE[failure.code?.replace('OS-PLUG-GLOC-', '') ?? '']
  if (text) return text
  if (isDenied(failure)) return PERMISSION
  return BY_WORDS.find(([words]) => words.test(failure.message))?.[1] ?? '获取位置失败，请手动填写地点'
}
