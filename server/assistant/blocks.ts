/** Pieces of user interface that 小汐 adds to an answer. */
import { randomUUID } from 'node:crypto'
import type { ReplyWriter } from './ReplyWriter.ts'

export interface Element {
  type: string
  props: object
  children?: string[]
}
export interface Block {
  root: string
  elements: Record<string, Element>
}

export const singleBlock = (type: string, props: object): Block => ({
  root: 'root',
  elements: { root: { type, props } },
})

/** A preview of one of the user's own themes, with a button to apply it. */
export const themeBlock = (themeId: string, title: string): Block => singleBlock('AppTheme', { themeId, title })

/** Shows a question with sentences that the user can send with a tap. */
export const showChoice = (writer: ReplyWriter, question: string, options: readonly string[]): Promise<void> =>
  showBlock(writer, singleBlock('ChatChoice', { question, options }))

/** Adds a block at the present end of the reply's text. */
export async function showBlock(writer: ReplyWriter, block: Block): Promise<void> {
  const id = randomUUID()
  await writer.say(`\n\n[[ui:${id}]]\n\n`, { letters: 400 })
  writer.event('ui_start', { id })
  const lines = [
    ['/root', block.root],
    ['/elements', {}],
    ...Object.entries(block.elements).map(([key, element]) => [`/elements/${key}`, element]),
  ]
  for (const [path, value] of lines) {
    writer.event('ui_patch', { id, lines: [JSON.stringify({ op: 'add', path, value })] })
    await writer.wait(120)
  }
  writer.event('ui_done', { id, spec: block })
  writer.saveBlock(id, block)
}

export const showApproval = (writer: ReplyWriter, proposalId: string): Promise<void> =>
  showBlock(writer, singleBlock('OperationApproval', { proposalId }))
