/** Reads a record of a dataset from a sentence, without a language model: 配方奶 120 毫升 · 跑步 5 公里，感受不错 */
import { parseFieldLabel } from '../../src/workspace/spec/parseFieldLabel.ts'
import { DURATION, parseMinutes } from '../intents/parsing/parseDuration.ts'
import { parseNumber } from '../intents/parsing/parseNumber.ts'
import type { DatasetRecord } from './datasetRecords.ts'
import type { Dataset, Field } from './types.ts'

type Values = Record<string, string | number>

/** Each row has words that mean the same after an amount, and names of fields that go without a unit. */
const UNITS = [
  ['ml', '毫升'],
  ['kg', '公斤', '千克'],
  ['cm', '厘米', '公分'],
  ['km', '公里', '千米', '距离', '里程'],
  ['℃', '度', '摄氏度'],
  ['元', '块', '块钱', '金额'],
  ['分钟', '时长', '用时'],
]

const nameOf = ({ label }: Field): string => parseFieldLabel(label).name

/** The words that may follow an amount for this field: both 公里数 and 距离（km） take 5 公里. */
function unitsOf({ label, type }: Field): readonly string[] {
  const { name, unit = name.replace(/数$/, '') } = parseFieldLabel(label.toLowerCase())
  return type === 'number' || type === 'text' ? (UNITS.find((words) => words.includes(unit)) ?? [unit]) : []
}

/** Stands for words that have found their field. */
const TAKEN = '\0'
const AMOUNT = /(?<!第)(\d+(?:\.\d+)?|[一二两三四五六七八九十百]+)\s*个?([^\d\s，,。]{0,4})/g

/** Moves the amounts to `values`. Of several fields with the same unit, the one that is named is taken: 左侧 9 分钟 */
function takeAmounts(said: string, fields: readonly Field[], values: Values): string {
  const countsHours = fields.some((field) => unitsOf(field).includes('小时'))
  const text = said.replace(new RegExp(`(?:${DURATION})+`, 'g'), (length) =>
    /小时|钟头|刻/.test(length) && !countsHours ? `${parseMinutes(length)}分钟` : length,
  )
  let from = 0
  return text.replace(AMOUNT, (amount: string, number: string, after: string, at: number) => {
    const free = fields.filter(({ id }) => !(id in values))
    const [unit] = free
      .flatMap(unitsOf)
      .filter((each) => after.toLowerCase().startsWith(each))
      .sort((one, other) => other.length - one.length)
    if (!unit) return amount
    const fitting = free.filter((field) => unitsOf(field).includes(unit))
    const before = text.slice(from, at)
    const { id, type } = fitting.find((field) => before.includes(nameOf(field))) ?? fitting[0]!
    from = at + amount.length
    values[id] = type === 'number' ? parseNumber(number) : `${parseNumber(number)} ${after.slice(0, unit.length)}`
    return TAKEN + after.slice(unit.length)
  })
}

/** Characters that add nothing to a record, as in 刚给宝宝喂了. */
const FILLERS = '刚才又再还就我给帮把在是有了的啊吧呀哦嘛喝吃做用换共总大约记录条笔下个次顿小汐宝到早上中午晚夜里'

interface Told {
  /** The names of the dataset. */
  names: readonly string[]
  /** The earlier records in it. Their short texts are recognised, such as the baby's name. */
  earlier: readonly Pick<DatasetRecord, 'values'>[]
  /** The user has said which dataset is meant (错题：…), so the text may be anything. */
  isExplicit: boolean
}

/** Returns undefined if the text isn't clearly such a record, or if a part of it would be lost. */
export function readRecord(
  said: string,
  { fields }: Dataset,
  { names, earlier, isExplicit }: Told,
): Values | undefined {
  const values: Values = {}
  let rest = said
  const take = (words: readonly string[]): string | undefined => {
    const [found] = words.filter((each) => rest.includes(each)).sort((one, other) => other.length - one.length)
    if (found) rest = rest.replace(found, TAKEN)
    return found
  }
  const isNamed = !!take(names)
  for (const { id, type, options = [] } of fields) {
    if (type !== 'text' && type !== 'status') continue
    const written = earlier.map((record) => String(record.values[id])).filter((text) => /^\D{2,8}$/.test(text))
    const choice = take([...options, ...written])
    if (choice) values[id] = choice
  }
  const choices = Object.keys(values)
  rest = takeAmounts(rest, fields, values)
  const amounts = fields.filter(({ id }) => id in values && !choices.includes(id))
  const isClear = isNamed ? amounts.length + choices.length : amounts.length && choices.length
  if (!isExplicit && (!isClear || /\d/.test(rest))) return undefined

  const texts = fields.filter(({ type, options, label }) => type === 'text' && !options && !label.endsWith('数'))
  const free = () => texts.filter(({ id }) => !(id in values))
  const known = [FILLERS, ...names, ...fields.map(({ label }) => label)].join('')
  /** In 客户 山下书店 已报价, the text after the name of the dataset is the title. */
  const hasTitle =
    isExplicit || names.some((name) => said.startsWith(name) && /^[\s，,《「]/.test(said.slice(name.length)))
  const others: string[] = []
  for (const clause of rest.split(/[，,。；;！!\n]+/)) {
    const words = amounts
      .reduce((text, field) => text.replace(nameOf(field), ' '), clause)
      .replace(/[\0\s]+/g, ' ')
      .trim()
    const named = free().find((field) => words.startsWith(nameOf(field)) && words !== nameOf(field))
    if (named) values[named.id] = words.slice(nameOf(named).length).replace(/^[：:是\s]+/, '')
    else if (Array.from(words).some((letter) => /[\p{L}\d]/u.test(letter) && (isExplicit || !known.includes(letter)))) {
      if (!hasTitle && (clause.includes(TAKEN) || !amounts.length)) return undefined
      others.push(words)
    }
  }
  const [title] = free()
  if (title && hasTitle && others.length) values[title.id] = others.shift()!
  const note = free().find(({ id }) => id === 'note') ?? free().at(-1)
  if (!others.length) return values
  return note && { ...values, [note.id]: others.join('，') }
}
