import { Check } from 'lucide-react'
import { useId } from 'react'
import { ONBOARDING_PALETTE_IDS, ONBOARDING_ROLE_LABELS, useOnboardingStore } from '@/shell/launch/onboardingStore'
import { BUILTIN_THEMES } from '@/shell/theme/builtinThemes'
import { useThemeStore } from '@/shell/theme/themeStore'
import { Input } from '@/ui/form/Input'
import { Label } from '@/ui/form/Label'
import { ChoiceChip } from '@/ui/page/ChoiceChip'
import { FieldGroup } from './FieldGroup'
import { PictureChoice } from './PictureChoice'

export function AboutYouFields() {
  const id = useId()
  const { userPreferences, updatePreferences } = useOnboardingStore()
  const activeTheme = useThemeStore((store) => (store.custom ? undefined : store.theme))
  const { nickname = '', roleLabel, themeDraft = activeTheme } = userPreferences
  return (
    <>
      <div>
        <Label htmlFor={id} className="mb-2 leading-5.5 font-normal">
          怎么称呼你（选填）
        </Label>
        <Input
          id={id}
          autoComplete="nickname"
          maxLength={30}
          placeholder="你的名字，或喜欢的称呼"
          value={nickname}
          onChange={(event) => updatePreferences({ nickname: event.target.value })}
        />
      </div>
      <FieldGroup title="身份（选填）">
        <div className="flex flex-wrap gap-2">
          {ONBOARDING_ROLE_LABELS.map((role) => (
            <ChoiceChip
              key={role}
              aria-label={role}
              isChosen={role === roleLabel}
              onClick={() => updatePreferences({ roleLabel: role === roleLabel ? undefined : role })}
            >
              {role === roleLabel && <Check />}
              {role.split(' / ')[0]}
            </ChoiceChip>
          ))}
        </div>
      </FieldGroup>
      <FieldGroup title="喜欢的主题色">
        <div className="grid grid-cols-5 gap-1">
          {ONBOARDING_PALETTE_IDS.map((palette) => {
            const { name, colors } = BUILTIN_THEMES.find((theme) => theme.id === palette)!
            return (
              <PictureChoice
                key={palette}
                label={name}
                isChosen={palette === themeDraft}
                onChoose={() => updatePreferences({ themeDraft: palette })}
              >
                <span className="size-7 rounded-full" style={{ background: colors[0] }} />
              </PictureChoice>
            )
          })}
        </div>
      </FieldGroup>
    </>
  )
}
