import { useEffect } from 'react'
import { useLocalFirstQuery } from '@/localdata/queryCache/useLocalFirstQuery'
import type { AssistantSettings } from '@/services/AssistantSettings'
import { assistantSettingsQuery, withChanges } from '@/services/assistantSettingsRecord'
import { changeSettings, takeRecord, useSettingsEdits } from './settingsEdits'

export type UpdateSetting = <Field extends keyof AssistantSettings>(
  field: Field,
  value: AssistantSettings[Field],
) => void

const updateSetting: UpdateSetting = (field, value) => void changeSettings({ [field]: value })

export interface AccountSettings {
  /** Empty until loaded. Defaults aren't used here, because they could be saved over the account's real settings. */
  settings: AssistantSettings
  isKnown: boolean
  isLoading: boolean
  retry: () => void
  updateSetting: UpdateSetting
}

/** The account's settings for the assistant, including changes that aren't saved yet. */
export function useAssistantSettings(): AccountSettings {
  const { data, savedAt, isInitialLoading, isRefreshing, refresh } = useLocalFirstQuery(assistantSettingsQuery)
  const edits = useSettingsEdits((store) => store.edits)
  useEffect(() => {
    if (data) takeRecord(data)
    // `data` stays the same object if the server returns the same settings again.
  }, [data, savedAt])
  return {
    settings: data ? withChanges(data, edits) : {},
    isKnown: data !== undefined,
    isLoading: data === undefined && (isInitialLoading || isRefreshing),
    retry: () => void refresh({ force: true }),
    updateSetting,
  }
}
