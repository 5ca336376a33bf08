import type { ToolResultHandler } from './ReplyRun'

/** What a reply sets off outside the chat. The owners of players, timers, themes and awards fill these places. */
export const replyEffects = {
  onToolResult: ((data, reply) => {
    // Cloud work shows its progress in the chat, whoever else cares.
    if ((data as { name?: string }).name === 'run_complex_task') reply.onComplexTaskStarted()
  }) as ToolResultHandler,
  onGrowthAward: (award: unknown): void =>
    void window.dispatchEvent(new CustomEvent('growth-award', { detail: award })),
  onNotice: (): void => undefined,
}
