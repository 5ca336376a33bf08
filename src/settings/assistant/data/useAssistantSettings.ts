import { useEffect } from 'react'
import { useLocalFirstQuery } from '@/localdata/queryCache/useLocalFirstQuery'
import { setAssistantName } from '@/services/assistantName'
import type { AssistantSettings } from '@/services/AssistantSettings'
import { assistantSettingsQuery, withChanges } from '@/services/assistantSettingsRecord'
import { changeSettings, takeRecord, useSettingsEdits } from './settingsEdits'

export type UpdateSetting = <Field extends keyof AssistantSettings>(
  field: Field,
  value: AssistantSettings[Field],
) => void

const updateSetting: UpdateSetting = (field, value) => {
  // Every title that names the assistant follows the typing.
  if (field === 'name') setAssistantName(value as string)
  void changeSettings({ [field]: value })
}

export interface AccountSettings {
  /** Empty while they are not known: built-in choices would pass for the account's own, and be saved over them. */
  settings: AssistantSettings
  isKnown: boolean
  isLoading: boolean
  retry: () => void
  updateSetting: UpdateSetting
}

/** The assistant as the user wants it, with the newest changes, whether or not they have been saved. */
export function useAssistantSettings(): AccountSettings {
  const { data, isInitialLoading, isRefreshing, refresh } = useLocalFirstQuery(assistantSettingsQuery)
  const edits = useSettingsEdits((store) => store.edits)
  useEffect(() => {
    if (data) takeRecord(data)
  }, [data])
  return {
    settings: data ? withChanges(data, edits) : {},
    isKnown: data !== undefined,
    isLoading: data === undefined && (isInitialLoading || isRefreshing),
    retry: () => void refresh({ force: true }),
    updateSetting,
  }
}
