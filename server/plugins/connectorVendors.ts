/** The platforms that a user can connect. The server never contacts them, but answers in their place. */

interface CredentialField {
  key: string
  label: string
  required: boolean
  secret: boolean
  placeholder: string
  hint?: string
}

export interface ConnectorVendor {
  vendor: string
  name: string
  description: string
  credentialFields: CredentialField[]
  tools: { name: string }[]
  feishuOAuth?: boolean
}

const open = (key: string, label: string, hint?: string): CredentialField => ({
  key,
  label,
  required: true,
  secret: false,
  placeholder: `粘贴 ${label}`,
  hint,
})
const secret = (key: string, label: string, hint?: string) => ({ ...open(key, label, hint), secret: true })
const tools = (...names: string[]) => names.map((name) => ({ name }))

export const CONNECTOR_VENDORS: readonly ConnectorVendor[] = [
  {
    vendor: 'feishu',
    name: '飞书',
    description: '搜索云文档、查看日程',
    credentialFields: [open('appId', 'App ID', '在飞书开放平台的应用详情里'), secret('appSecret', 'App Secret')],
    tools: tools('搜索文档', '读取文档', '查看日程'),
    feishuOAuth: true,
  },
  {
    vendor: 'wecom',
    name: '企业微信',
    description: '读取文档与日程',
    credentialFields: [open('corpId', '企业 ID', '在管理后台「我的企业」里'), secret('secret', '应用 Secret')],
    tools: tools('读取文档', '查看日程'),
  },
  {
    vendor: 'weread',
    name: '微信读书',
    description: '查看书架、笔记和阅读统计',
    credentialFields: [secret('apiKey', 'API Key')],
    tools: tools('查看书架', '查看笔记', '阅读统计'),
  },
  {
    vendor: 'dingtalk',
    name: '钉钉',
    description: '查通讯录与日历日程',
    credentialFields: [open('appKey', 'App Key'), secret('appSecret', 'App Secret')],
    tools: tools('查通讯录', '查看日程'),
  },
]
