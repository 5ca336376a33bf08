export const DIARY_STYLE_OPTIONS = [
  { value: 'natural', label: '自然叙事', description: '平实叙述，保留生活细节' },
  { value: 'simple', label: '简洁', description: '只留重点，句子更短' },
  { value: 'literary', label: '文艺', description: '更有画面感和修辞' },
  { value: 'xiaohongshu', label: '小红书', description: '短句分行，便于直接发布' },
] as const

export const DIARY_LAYOUT_OPTIONS = [
  { value: 'paragraphs', label: '自然段', description: '按自然段连贯叙述' },
  { value: 'sections', label: '主题分节', description: '按主题分小标题' },
  { value: 'timeline', label: '时间线', description: '按时间顺序罗列' },
] as const

/** How important phrases are highlighted. `isOnByItself` applies to accounts that have never changed the setting. */
export const EMPHASES = [
  { field: 'diaryBold', label: '重点加粗', isOnByItself: true },
  { field: 'diaryUnderline', label: '下划线', isOnByItself: false },
  { field: 'diaryHighlight', label: '高亮', isOnByItself: false },
] as const
