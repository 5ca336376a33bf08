/** Topics, and the words that point to them. */
const TOPICS: [string, RegExp][] = [
  ['散步', /散步|走路|走回|江边|河边|公园/],
  ['家人', /爸|妈|奶奶|爷爷|外婆|家里/],
  ['朋友', /朋友|同学|聚会/],
  ['工作', /加班|开会|同事|老板|项目/],
  ['美食', /吃|喝|茶|咖啡|面馆|做饭/],
  ['天气', /下雨|雨里|晴|雪|雾|风/],
  ['运动', /跑步|爬山|游泳|健身/],
  ['读书', /书|读到|小说/],
]

/** The tags that fit the text. The user's own tags come first. */
export function tagsIn(content: string, own: readonly { name: string }[] = []): string[] {
  const known = own.map(({ name }) => name).filter((name) => content.includes(name))
  const topics = TOPICS.filter(([, words]) => words.test(content)).map(([name]) => name)
  return [...new Set([...known, ...topics])].slice(0, known.length > 3 ? 5 : 3)
}

export function suggestTags(content: string, own?: readonly { name: string }[]): string[] {
  const all = tagsIn(content, own)
  return all.length || !content.trim() ? all : ['日常']
}
