import type { ChatCardType } from '@/chat/engine/cards/types'
import { recordsChanged } from '@/localdata/queryCache/recordsChanged'
import { refreshNavLayout } from '@/shell/navigation/navLayout'
import { handleAppearanceToolResult } from '@/shell/theme/appearanceBus'

/** What the assistant has written when a card of this kind comes: open lists of it ask for it again. */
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

/** Also known by the tools that make them. */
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
  }),
)

/** Something was written, as its card or its tool tells. */
export function assistantWrote(cardOrTool: string): void {
  const records = RECORDS.get(cardOrTool)
  if (records) recordsChanged(records)
}

/** A tool of the assistant has done its work, in a reply, in a call or after the user's consent. */
export function assistantToolWorked(tool: string): void {
  assistantWrote(tool)
  handleAppearanceToolResult(tool)
  if (tool === 'update_navigation_layout') void refreshNavLayout()
}
