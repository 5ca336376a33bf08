import type { z } from 'zod'
import type { Tool } from '../tools/Tool.ts'
import type { Hearing } from './Hearing.ts'

export interface Deed {
  tool: Tool
  input: unknown
}

/** What is done, or else only said. */
export interface Reply {
  deeds?: readonly Deed[]
  said?: string
  /** Sentences that would work, to be sent with a tap. */
  choices?: readonly string[]
  /** Stands above those. */
  question?: string
  /** What the first of them leads to. */
  wanted?: Reply
}

/** Leads from words to a reply, if it knows one. */
export type Way = (hearing: Hearing) => Reply | undefined

export const does = <Input extends z.ZodObject>(tool: Tool<Input>, input: z.input<Input>): Reply => ({
  deeds: [{ tool, input }],
})
export const says = (said: string, choices?: readonly string[]): Reply => ({ said, choices })

/** Asked for what is missing, people say only that: it is read together with the words before it. */
const MISSING = [
  '每次几点？',
  '每周星期几、几点？',
  '提醒你什么？',
  '想养成什么习惯？',
  '想做到什么，希望多久做到？',
  '花了多少？',
  '要改成什么？',
  '要我记住什么？',
  '想让我怎么叫你？',
  '今天最想记住的是哪一幕？',
  '找哪一份？文件名，或者里面的一个词就行。',
  '想回看哪件事？',
  '好，我们一起整理。这个流程是做什么的？按顺序说说你平时怎么做。',
  '明白了。什么时候该用它？说一两个场景或关键词就行。',
] as const
export type Missing = (typeof MISSING)[number]

/** `about` names the record of which something is missing. */
export const asksFor = (missing: Missing, about = ''): Reply => says(about + missing)
export const isAsking = (answer = ''): boolean => MISSING.some((missing) => answer.endsWith(missing))
const VALUES: readonly Missing[] = ['每次几点？', '每周星期几、几点？', '要改成什么？', '想让我怎么叫你？']
/** They are answered in a few words: whoever tells more speaks of something else. */
export const asksForValue = (answer = ''): boolean => VALUES.some((missing) => answer.endsWith(missing))
/** Stands between the words of a wish and what was missing. */
export const NEXT = '\n\n'
