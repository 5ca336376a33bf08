import { AtSign, Heart, MessageSquareText, Smile } from 'lucide-react'
import { useState, type ReactNode } from 'react'
import type { AssistantSettings } from '@/services/AssistantSettings'
import { ListGroup, ListRow } from '@/ui/page/ListGroup'
import type { UpdateSetting } from '../data/useAssistantSettings'
import { OptionPickerSheet, type SettingOption } from '../form/OptionPickerSheet'
import { AssistantNameField } from './AssistantNameField'
import { CompanionRow } from './CompanionRow'
import { CustomAddressField } from './CustomAddressField'
import {
  ADDRESS_MODE_OPTIONS,
  EMOJI_USAGE_OPTIONS,
  PERSONALITY_STYLE_OPTIONS,
  RESPONSE_STYLE_OPTIONS,
} from './personaOptions'

type PersonaField = 'addressMode' | 'personalityStyle' | 'responseStyle' | 'emojiUsage'

interface PersonaChoice {
  field: PersonaField
  label: string
  sheetTitle: string
  icon: ReactNode
  options: readonly SettingOption[]
}

const CHOICES: readonly PersonaChoice[] = [
  {
    field: 'addressMode',
    label: 'AI称呼方式',
    sheetTitle: '选择AI称呼方式',
    icon: <AtSign strokeWidth={1.75} />,
    options: ADDRESS_MODE_OPTIONS,
  },
  {
    field: 'personalityStyle',
    label: '性格风格',
    sheetTitle: '选择性格风格',
    icon: <Heart strokeWidth={1.75} />,
    options: PERSONALITY_STYLE_OPTIONS,
  },
  {
    field: 'responseStyle',
    label: '回复风格',
    sheetTitle: '选择回复风格',
    icon: <MessageSquareText strokeWidth={1.75} />,
    options: RESPONSE_STYLE_OPTIONS,
  },
  {
    field: 'emojiUsage',
    label: '表情使用',
    sheetTitle: '选择表情使用',
    icon: <Smile strokeWidth={1.75} />,
    options: EMOJI_USAGE_OPTIONS,
  },
]

interface PersonaSegmentProps {
  settings: AssistantSettings
  updateSetting: UpdateSetting
}

/** The assistant's name, companion figure and style. */
export function PersonaSegment({ settings, updateSetting }: PersonaSegmentProps) {
  const [open, setOpen] = useState<PersonaField>()
  return (
    <>
      <AssistantNameField name={settings.name ?? ''} />
      <CompanionRow />
      <ListGroup>
        {CHOICES.flatMap(({ field, label, icon, options }) => [
          <ListRow
            key={field}
            icon={icon}
            title={label}
            value={options.find(({ value }) => value === settings[field])?.label ?? '未选择'}
            onClick={() => setOpen(field)}
          />,
          field === 'addressMode' && settings.addressMode === 'custom' && (
            <CustomAddressField key="custom" address={settings.customAddress ?? ''} />
          ),
        ])}
      </ListGroup>
      {CHOICES.map(({ field, sheetTitle, options }) => (
        <OptionPickerSheet
          key={field}
          open={open === field}
          title={sheetTitle}
          options={options}
          value={settings[field]}
          onSelect={(value) => updateSetting(field, value as never)}
          onClose={() => setOpen(undefined)}
        />
      ))}
    </>
  )
}
