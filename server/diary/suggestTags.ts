/**
 * Topics, and the words that name them. Shorter words would match other topics too: 吃 matches 吃药, and 书 matches 证书.
 */
const TOPICS: [string, RegExp][] = [
  ['散步', /散步|走路|走回|走走|走了走|遛弯/],
  ['家人', /爸|妈|奶奶|爷爷|外婆|家人/],
  ['朋友', /朋友|同学|聚会/],
  ['工作', /加班|开会|同事|老板|项目/],
  ['美食', /好吃|好喝|美食|做饭|吃饭|顿饭|[早午晚]饭|火锅|面馆|咖啡/],
  ['天气', /天气|下雨|雨里|晴天|下雪|起雾|大雾|雾很大|大风|风很大/],
  ['运动', /运动|跑步|爬山|游泳|健身/],
  ['读书', /读书|看书|读到|小说/],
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
