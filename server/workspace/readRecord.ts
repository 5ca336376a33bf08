/** Reads a record of a dataset from a sentence, without a language model: 配方奶 120 毫升 · 跑步 5 公里，感受不错 */
import { parseFieldLabel } from '../../src/workspace/spec/parseFieldLabel.ts'
import { DURATION, parseMinutes } from '../intents/parsing/parseDuration.ts'
import { parseNumber } from '../intents/parsing/parseNumber.ts'
import type { DatasetRecord } from './datasetRecords.ts'
import type { Dataset, Field } from './types.ts'

type Values = Record<string, string | number>

/** Each row has words that mean the same after an amount, and names of fields whose label has no unit. */
const UNITS = [
  ['ml', '毫升'],
  ['kg', '公斤', '千克', '体重', '重量'],
  ['cm', '厘米', '公分', '身高'],
  ['km', '公里', '千米', '距离', '里程'],
  ['℃', '度', '摄氏度', '体温'],
  ['元', '块', '块钱', '金额'],
  ['分钟', '时长', '用时'],
]

const nameOf = ({ label }: Field): string => parseFieldLabel(label).name

/** The words that may follow an amount for this field: both 公里数 and 距离（km） take 5 公里. */
function unitsOf({ label, type }: Field): readonly string[] {
  const { name, unit = name.replace(/数$/, '') } = parseFieldLabel(label.toLowerCase())
  return type === 'number' || type === 'text' ? (UNITS.find((words) => words.includes(unit)) ?? [unit]) : []
}

/** Replaces words that already belong to a field. */
const TAKEN = '\0'
/** Matches a number and the characters after it, which may begin with a unit. 第 5 公里 isn't an amount. */
const AMOUNT = /(?<!第\s*)(\d+(?:\.\d+)?|[一二两三四五六七八九十百]+)\s*个?([^\d\s，,。]{0,4})/g

/** Finds the field of each amount. Of several fields with the same unit, the one that is named is taken: 左侧 9 分钟 */
function takeAmounts(said: string, fields: readonly Field[]) {
  const amounts: Values = {}
  const countsHours = fields.some((field) => unitsOf(field).includes('小时'))
  const text = said.replace(new RegExp(`(?:${DURATION})+`, 'g'), (length) =>
    /小时|钟头|刻/.test(length) && !countsHours ? `${parseMinutes(length)}分钟` : length,
  )
  let from = 0
  const rest = text.replace(AMOUNT, (amount: string, number: string, after: string, at: number) => {
    const free = fields.filter(({ id }) => !(id in amounts))
    const [unit] = free
      .flatMap(unitsOf)
      .filter((each) => after.toLowerCase().startsWith(each))
      .sort((one, other) => other.length - one.length)
    if (!unit) return amount
    const fitting = free.filter((field) => unitsOf(field).includes(unit))
    const before = text.slice(from, at)
    const { id, type } = fitting.find((field) => before.includes(nameOf(field))) ?? fitting[0]!
    from = at + amount.length
    amounts[id] = type === 'number' ? parseNumber(number) : `${parseNumber(number)} ${after.slice(0, unit.length)}`
    return TAKEN + after.slice(unit.length)
  })
  return { amounts, rest }
}

/** Characters that add nothing to a record, as in 刚给宝宝喂了. */
const FILLERS = '刚才又再还就我给帮把在是有了的啊吧呀哦嘛喝吃做用换共总大约记录条笔下个次顿宝到早上中午晚夜里'

interface Told {
  /** The names of the dataset. */
  names: readonly string[]
  /** The earlier records in it. Their short texts are recognised, such as the baby's name. */
  earlier: readonly Pick<DatasetRecord, 'values'>[]
  /** The user has said which dataset is meant (错题：…), so the text may be anything. */
  isExplicit: boolean
}

/**
 * Returns undefined if the text isn't clearly such a record, or if a part of it would be lost. A clear record has two of
 * these: the name of the dataset, a word that is usual in one of its fields, and an amount.
 */
export function readRecord(
  said: string,
  { fields }: Dataset,
  { names, earlier, isExplicit }: Told,
): Values | undefined {
  let untaken = said
  const take = (words: readonly string[]): string | undefined => {
    const [found] = words.filter((each) => untaken.includes(each)).sort((one, other) => other.length - one.length)
    if (found) untaken = untaken.replace(found, TAKEN)
    return found
  }
  // 跑了 5 公里 is a record of 跑步, too.
  const isNamed = !!take(names) || names.some((name) => said.includes(`${name[0]}了`))
  const usual: Values = {}
  for (const { id, type, options = [] } of fields) {
    if (type !== 'text' && type !== 'status') continue
    const written = earlier.map(({ values }) => String(values[id])).filter((text) => /^\D{2,8}$/.test(text))
    const word = take([...options, ...written])
    if (word) usual[id] = word
  }
  const { amounts, rest } = takeAmounts(
    untaken,
    fields.filter(({ id }) => !(id in usual)),
  )
  const values = { ...usual, ...amounts }
  const found = [isNamed, Object.keys(usual).length > 0, Object.keys(amounts).length > 0].filter(Boolean)
  if (!isExplicit && (found.length < 2 || /\d/.test(rest))) return undefined

  // What is left is the title, a note, or the text of a field that is named: 感受不错
  const free = () =>
    fields.filter(
      ({ id, type, options, label }) => type === 'text' && !options && !label.endsWith('数') && !(id in values),
    )
  const known = [FILLERS, ...names, ...fields.map(({ label }) => label)].join('')
  /** In 客户 山下书店 已报价, the text after the name of the dataset is the title. */
  const hasTitle =
    isExplicit || names.some((name) => said.startsWith(name) && /^[\s，,《「]/.test(said.slice(name.length)))
  const others: string[] = []
  for (const [at, clause] of rest.split(/[，,。；;！!\n]+/).entries()) {
    const words = fields
      .reduce((text, field) => (field.id in amounts ? text.replace(nameOf(field), ' ') : text), clause)
      .replace(/[\0\s]+/g, ' ')
      .trim()
    const named = free().find((field) => words.startsWith(nameOf(field)) && words !== nameOf(field))
    if (named) values[named.id] = words.slice(nameOf(named).length).replace(/^[：:是\s]+/, '')
    else if (Array.from(words).some((letter) => /[\p{L}\d]/u.test(letter) && (isExplicit || !known.includes(letter)))) {
      // A note is a clause of its own, and follows the record.
      if (!hasTitle && (at === 0 || clause.includes(TAKEN))) return undefined
      others.push(words)
    }
  }
  const [title] = free()
  if (title && hasTitle && others.length) values[title.id] = others.shift()!
  const note = free().find(({ id }) => id === 'note') ?? free().at(-1)
  if (!others.length) return values
  return note && { ...values, [note.id]: others.join('，') }
}
