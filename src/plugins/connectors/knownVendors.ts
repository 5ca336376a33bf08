/** What the user may expect of a platform, for those that the app knows itself. */
export const KNOWN_VENDORS: ReadonlyMap<string, string> = new Map([
  ['feishu', '关联飞书账号，搜索云文档、查看日程'],
  ['wecom', '关联企业微信，读取文档与日程'],
  ['weread', '查看你的书架、笔记和阅读统计'],
  ['dingtalk', '关联钉钉账号，查通讯录与日历日程'],
])

/** Their signs belong to them: only a deployment that may show them has the files. */
export const vendorPicture = (vendor: string): string | undefined =>
  KNOWN_VENDORS.has(vendor) ? `/brands/${vendor}.webp` : undefined
