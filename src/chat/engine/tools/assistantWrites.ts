import { recordsChanged } from '@/localdata/queryCache/recordsChanged'
import { refreshNavLayout } from '@/shell/navigation/navLayout'
import { handleAppearanceToolResult } from '@/shell/theme/appearanceBus'

/** The records that the assistant writes, by their cards and by the tools that make them. */
const RECORDS = new Map([
  ['diary', 'diaries'],
  ['goal', 'goals'],
  ['todo', 'todos'],
  ['create_todo', 'todos'],
  ['habit', 'habits'],
  ['finance', 'finance'],
  ['schedule_task', 'scheduled-tasks'],
  ['create_schedule_task', 'scheduled-tasks'],
  ['workout', 'workout'],
  ['audio', 'drive'],
  ['music', 'drive'],
])

/** Something was written, as its card tells: open lists ask for it again. */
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
