import { useEffect } from 'react'
import { useLocalFirstQuery } from '@/localdata/queryCache/useLocalFirstQuery'
import { setAssistantName } from '@/services/assistantName'
import type { AssistantSettings } from '@/services/AssistantSettings'
import { assistantSettingsQuery, withChanges } from '@/services/assistantSettingsRecord'
import { changeSettings, showWaitingSettings, takeRecord, useSettingsEdits } from './settingsEdits'

/** On view until the account's own are known; never sent. */
const INITIAL_SETTINGS: AssistantSettings = {
  name: '岚汐',
  avatarType: 'default',
  personalityStyle: 'humorous',
  responseStyle: 'concise',
  emojiUsage: 'minimal',
  addressMode: 'friend',
  customPrompt: '',
  enableMorningGreeting: true,
  enableEveningReview: true,
  enableProactivePush: true,
  quietHoursStart: '22:00',
  quietHoursEnd: '06:00',
  maxProactivePerDay: 3,
  proactivityLevel: 'balanced',
  enableDailyDigest: true,
  enableAutoDiary: true,
  autoDiaryTime: '03:00',
  enableStarInsight: true,
  starInsightTime: '09:00',
  morningGreetingTime: '06:00',
  eveningReviewTime: '18:00',
}

export type UpdateSetting = <Field extends keyof AssistantSettings>(
  field: Field,
  value: AssistantSettings[Field],
) => void

const updateSetting: UpdateSetting = (field, value) => {
  // Every title that names the assistant follows the typing.
  if (field === 'name') setAssistantName(value as string)
  void changeSettings({ [field]: value })
}

/** The assistant as the user wants it, with the newest changes, whether or not they have been saved. */
export function useAssistantSettings() {
  const { data, isInitialLoading } = useLocalFirstQuery(assistantSettingsQuery)
  const edits = useSettingsEdits((store) => store.edits)
  useEffect(() => {
    if (data) takeRecord(data)
    else if (!isInitialLoading) void showWaitingSettings()
  }, [data, isInitialLoading])
  return {
    settings: withChanges(data ?? INITIAL_SETTINGS, edits),
    /** What is known of the account itself: nothing built in. */
    known: withChanges(data ?? {}, edits),
    /** Lists of rights can only be changed when the rest of the list is known. */
    isKnown: data !== undefined,
    isLoading: isInitialLoading,
    updateSetting,
  }
}
