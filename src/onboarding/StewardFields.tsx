import { useId } from 'react'
import { CompanionPortrait } from '@/companion/CompanionPortrait'
import { useCompanionCharacter } from '@/companion/companionPreferences'
import { COMPANION_IDS, COMPANIONS, DEFAULT_COMPANION_ID, normalizeCompanionId } from '@/companion/companions'
import { DEFAULT_ASSISTANT_NAME, useAssistantName } from '@/services/assistantName'
import { useOnboardingStore } from '@/shell/launch/onboardingStore'
import { Input } from '@/ui/form/Input'
import { Label } from '@/ui/form/Label'
import { FieldGroup } from './FieldGroup'
import { PictureChoice } from './PictureChoice'

export function StewardFields() {
  const id = useId()
  const { userPreferences, updatePreferences } = useOnboardingStore()
  const current = useCompanionCharacter()
  const assistantName = useAssistantName()
  const chosen = normalizeCompanionId(userPreferences.companionDraft ?? current)
  return (
    <>
      <FieldGroup title="选择陪伴角色">
        <div className="grid grid-cols-4 gap-1">
          {COMPANION_IDS.map((companion) => {
            const { name } = COMPANIONS[companion]
            return (
              <PictureChoice
                key={companion}
                label={name}
                ariaLabel={companion === DEFAULT_COMPANION_ID ? `${name}（默认）` : name}
                isChosen={companion === chosen}
                onChoose={() => updatePreferences({ companionDraft: companion })}
              >
                <CompanionPortrait id={companion} />
              </PictureChoice>
            )
          })}
        </div>
      </FieldGroup>
      <div>
        <Label htmlFor={id} className="mb-2 leading-5.5 font-normal">
          管家名字（选填）
        </Label>
        <Input
          id={id}
          autoComplete="off"
          maxLength={20}
          placeholder={DEFAULT_ASSISTANT_NAME}
          value={userPreferences.assistantName ?? assistantName}
          onChange={(event) => updatePreferences({ assistantName: event.target.value })}
        />
      </div>
    </>
  )
}
