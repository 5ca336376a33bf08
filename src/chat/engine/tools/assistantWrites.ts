import type { ChatCardType } from '@/chat/engine/cards/types'
import { recordsChanged } from '@/localdata/queryCache/recordsChanged'
import { refreshNavLayout } from '@/shell/navigation/navLayout'
import { handleAppearanceToolResult } from '@/shell/theme/appearanceBus'

/**
 * For each type of card, the kind of records that the assistant has changed when such a card arrives. Open lists of
 * these records are then reloaded.
 */
const RECORDS_OF_CARDS: Record<ChatCardType, string | undefined> = {
  diary: 'diaries',
  diary_pending: undefined,
  agent_progress: undefined,
  job_question: undefined,
  goal: 'goals',
  finance: 'finance',
  goal_change_proposal: undefined,
  drive_change_proposal: undefined,
  todo: 'todos',
  team: undefined,
  webpage: undefined,
  meditation: undefined,
  call: undefined,
  schedule_task: 'scheduled-tasks',
  habit: 'habits',
  breakthrough: undefined,
  daily_digest: undefined,
  workout: 'workout',
  audio: 'drive',
  music: 'drive',
  directory: undefined,
}

/** The kind of records that the assistant has changed, by card type or tool name. */
const RECORDS = new Map(
  Object.entries({
    ...RECORDS_OF_CARDS,
    create_diary: 'diaries',
    create_todo: 'todos',
    remember: 'memories',
    delete_todo: 'todos',
    delete_finance_record: 'finance',
    create_schedule_task: 'scheduled-tasks',
    change_schedule_task: 'scheduled-tasks',
    stop_schedule_task: 'scheduled-tasks',
    drop_proposal: 'proposals',
    check_in_habit: 'habits',
    change_habit: 'habits',
    delete_habit: 'habits',
    delete_goal: 'goals',
    add_workspace_record: 'workspace',
  }),
)

/** Called when the assistant has changed records. `cardOrTool` is the type of the card or the name of the tool. */
export function assistantWrote(cardOrTool: string): void {
  const records = RECORDS.get(cardOrTool)
  if (records) recordsChanged(records)
}

/** Called when a tool of the assistant has succeeded: in a reply, in a call, or after the user has approved it. */
export function assistantToolWorked(tool: string): void {
  assistantWrote(tool)
  handleAppearanceToolResult(tool)
  if (tool === 'update_navigation_layout') void refreshNavLayout()
}
