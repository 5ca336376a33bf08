import { createFormDraft } from '@/chat/engine/drafts/createFormDraft'
import type { JobPermissions } from '@/settings/permissions/jobPermissions'
import type { MgSkillConfig } from './mgAnimation'

/**
 * What the user has chosen for the task that is being written. The choices are kept as long as the task's text.
 * Otherwise a restored text would be sent with the default permissions.
 */
export const taskChoices = createFormDraft<{
  skill: MgSkillConfig
  /** Only the permissions that differ from the user's defaults. */
  permissions: Partial<JobPermissions>
}>('cloud-task-choices')
