/** Pieces of interface that 小汐 builds into an answer. */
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

/** To look at a theme of the user's own, and put it on. */
export const themeBlock = (themeId: string, title: string): Block => single('AppTheme', { themeId, title })

/** Sentences to be sent with a tap. */
export const showChoice = (stage: Stage, question: string, options: readonly string[]): Promise<void> =>
  showBlock(stage, single('ChatChoice', { question, options }))

/** Shows one block where the words have come to. */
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
