export const PROACTIVITY_LEVEL_OPTIONS = [
  { value: 'quiet', label: '少而准', hint: '每天最多 1 条待确认建议' },
  { value: 'balanced', label: '均衡', hint: '每天最多 2 条待确认建议' },
  { value: 'active', label: '更主动', hint: '每天最多 4 条待确认建议' },
] as const

export const DAILY_REMINDER_CAP_OPTIONS = [
  { value: '1', label: '每天 1 条', description: '最安静，只留最要紧的那件事' },
  { value: '2', label: '每天 2 条', description: '比较克制，适合不想被打断的时候' },
  { value: '3', label: '每天 3 条', description: '默认档，日常提醒够用' },
  { value: '4', label: '每天 4 条', description: '稍多一点，重要的事基本不会漏' },
  { value: '5', label: '每天 5 条', description: '尽可能不漏掉任何提醒' },
]
