/** Descriptions of the platforms that the app knows. For others the server's description is shown. */
export const KNOWN_VENDORS: ReadonlyMap<string, string> = new Map([
  ['feishu', '关联飞书账号，搜索云文档、查看日程'],
  ['wecom', '关联企业微信，读取文档与日程'],
  ['weread', '查看你的书架、笔记和阅读统计'],
  ['dingtalk', '关联钉钉账号，查通讯录与日历日程'],
])

/** The platform's logo. The files are missing unless the deployment has permission to use them. */
export const vendorPicture = (vendor: string): string | undefined =>
  KNOWN_VENDORS.has(vendor) ? `/brands/${vendor}.webp` : undefined
