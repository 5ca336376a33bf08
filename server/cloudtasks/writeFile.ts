/** Has the model write a file, change one, or only answer a question about it. */
import type { Model } from '../model/connectModel.ts'
import type { Order } from '../model/order.ts'

interface Form {
  ending: string
  about: string
  /** As models name it. */
  label: string
}
const FORMS: readonly Form[] = [
  { ending: '.md', about: '一篇 Markdown 文章', label: 'markdown|md' },
  { ending: '.html', about: '一个完整的 HTML 网页，样式和脚本都写在里面，不引用外面的文件', label: 'html' },
  { ending: '.csv', about: '一张 CSV 表格，第一行是各列的名字', label: 'csv' },
]

interface FileOrder extends Omit<Order, 'instructions'> {
  name: string
  today: string
  /** What a model hears of them. */
  skills: string
}
/** The whole text of the file, or else what is only said. */
export interface Written {
  text?: string
  said?: string
}

/** Stands before an answer. Whoever asks what a page says doesn't want the answer in its place. */
const ONLY_SAID = '只回答：'

export async function writeFile(
  model: Model,
  { name, today, skills, ...order }: FileOrder,
  stopped: AbortSignal,
): Promise<Written> {
  const { about, label } = FORMS.find(({ ending }) => name.endsWith(ending)) ?? FORMS[0]!
  const instructions = `你替用户写文件「${name}」：${about}。${today}
按要求来写，后面的要求是对前面的补充。有原文时，它已经照前面的要求写好了：把还没做到的改进去，给出全文，没说到的地方不动。
关于用户的事只用资料里有的，不编造；和要求无关的不写进去。只给出文件的内容，前后不要说别的。
最后一条要求如果只是提问，不要写文件：以「${ONLY_SAID}」开头，直接回答。

${skills}`
  const text = await model.write({ ...order, instructions }, stopped)
  if (text.startsWith(ONLY_SAID)) return { said: text.slice(ONLY_SAID.length).trim() || text }
  // Many models put the whole file into a fence, with a word about it.
  const whole = new RegExp(`^[^\`]{0,100}\`{3}(?:${label})\\n([^]*)\\n\`{3}[^\`]{0,100}$`).exec(text)?.[1] ?? text
  return label === 'html' && !/<\w/.test(whole) ? { said: whole } : { text: whole }
}
