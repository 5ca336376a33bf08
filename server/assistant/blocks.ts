/** Pieces of user interface that 小汐 adds to an answer. */
import { randomUUID } from 'node:crypto'
import type { Stage } from './Stage.ts'

export interface Element {
  type: string
  props: object
  children?: string[]
}
export interface Block {
  root: string
  elements: Record<string, Element>
}

export const single = (type: string, props: object): Block => ({ root: 'root', elements: { root: { type, props } } })

/** A preview of one of the user's own themes, with a button to apply it. */
export const themeBlock = (themeId: string, title: string): Block => single('AppTheme', { themeId, title })

/** Shows a question with sentences that the user can send with a tap. */
export const showChoice = (stage: Stage, question: string, options: readonly string[]): Promise<void> =>
  showBlock(stage, single('ChatChoice', { question, options }))

/** Adds a block at the present end of the reply's text. */
export async function showBlock(stage: Stage, block: Block): Promise<void> {
  const id = randomUUID()
  await stage.say(`\n\n[[ui:${id}]]\n\n`, { letters: 400 })
  stage.event('ui_start', { id })
  const lines = [
    ['/root', block.root],
    ['/elements', {}],
    ...Object.entries(block.elements).map(([key, element]) => [`/elements/${key}`, element]),
  ]
  for (const [path, value] of lines) {
    stage.event('ui_patch', { id, lines: [JSON.stringify({ op: 'add', path, value })] })
    await stage.wait(120)
  }
  stage.event('ui_done', { id, spec: block })
  stage.keepBlock(id, block)
}

export const showApproval = (stage: Stage, proposalId: string): Promise<void> =>
  showBlock(stage, single('OperationApproval', { proposalId }))
