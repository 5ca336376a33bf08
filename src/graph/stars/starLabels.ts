export const GRAPH_NODE_TYPE_LABELS: Readonly<Record<string, string>> = {
  person: '人物',
  interest: '兴趣',
  item: '物品',
  place: '地点',
  event: '事件',
  habit: '习惯',
  skill: '技能',
  goal: '目标',
  value: '价值观',
}

export const GRAPH_RELATION_TYPE_LABELS: Readonly<Record<string, string>> = {
  likes: '喜欢',
  dislikes: '不喜欢',
  owns: '拥有',
  knows: '认识',
  works_at: '工作于',
  lives_in: '居住于',
  wants_to: '想要',
  afraid_of: '害怕',
  good_at: '擅长',
  happened_at: '发生于',
  happened_with: '与...一起',
  caused: '导致',
}

/** Shown for a star without a name. */
export const NAMELESS_STAR = '岚汐'

const TYPE_DOMAINS: Readonly<Record<string, string>> = {
  skill: '技术',
  goal: '技术',
  person: '关系',
  habit: '健康',
  interest: '兴趣',
  value: '思维',
}
export const starDomainForNodeType = (type: string): string => TYPE_DOMAINS[type] ?? '生活'
