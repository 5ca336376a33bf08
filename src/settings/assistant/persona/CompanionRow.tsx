import { ChevronRight } from 'lucide-react'
import { useState } from 'react'
import { CompanionPortrait } from '@/companion/CompanionPortrait'
import { setCompanionCharacter, useCompanionCharacter } from '@/companion/companionPreferences'
import { COMPANION_IDS, COMPANIONS, DEFAULT_COMPANION_ID } from '@/companion/companions'
import { ListGroup, ListRow } from '@/ui/page/ListGroup'
import { OptionPickerSheet } from '../form/OptionPickerSheet'

const OPTIONS = COMPANION_IDS.map((id) => ({
  value: id,
  label: id === DEFAULT_COMPANION_ID ? `${COMPANIONS[id].name}（默认）` : COMPANIONS[id].name,
  description: COMPANIONS[id].greeting,
  icon: <CompanionPortrait id={id} className="size-12" />,
}))

export function CompanionRow() {
  const id = useCompanionCharacter()
  const [isOpen, setIsOpen] = useState(false)
  const { name } = COMPANIONS[id]
  return (
    <>
      <ListGroup>
        <ListRow
          title="陪伴角色"
          description="同一账号的手机和电脑共用"
          control={
            <button
              type="button"
              aria-haspopup="dialog"
              aria-label={`更换陪伴角色，当前${name}`}
              onClick={() => setIsOpen(true)}
              className="ui-control -mr-2 flex min-h-touch shrink-0 items-center gap-2 rounded-control px-2 text-sm hover:bg-fill"
            >
              <CompanionPortrait id={id} className="size-9" />
              {name}
              <ChevronRight aria-hidden className="ml-1 size-4 text-muted-foreground" />
            </button>
          }
        />
        <ListRow title="角色动作预览" href="/assistant-settings/companion-motions" />
      </ListGroup>
      <OptionPickerSheet
        open={isOpen}
        title="选择陪伴角色"
        options={OPTIONS}
        value={id}
        onSelect={setCompanionCharacter}
        onClose={() => setIsOpen(false)}
      />
    </>
  )
}
