import { useId, useState, type FormEvent } from 'react'
import { Button } from '../form/Button'
import { Input } from '../form/Input'
import { Label } from '../form/Label'
import { useBusy } from '../form/useBusy'
import { BottomSheet } from '../overlays/BottomSheet'

interface NameSheetProps {
  open: boolean
  onClose: () => void
  title: string
  /** The label of the field. */
  label: string
  initialName?: string
  /**
   * Whether the name belongs to a file. Its extension isn't selected at first, so that typing doesn't replace it:
   * without the extension, no app could open the file.
   */
  isFileName?: boolean
  placeholder?: string
  maxLength?: number
  submitLabel?: string
  /**
   * If this succeeds, the sheet closes. If it fails, the sheet stays open with the name, and the caller has to tell the
   * user.
   */
  onSubmit: (name: string) => Promise<unknown>
}

/** A sheet that asks for one name: of a folder, a file, a list. */
export const NameSheet = ({ open, ...props }: NameSheetProps) => open && <OpenNameSheet {...props} />

function OpenNameSheet(props: Omit<NameSheetProps, 'open'>) {
  const { label, initialName = '', isFileName, placeholder, maxLength, submitLabel = '保存', onSubmit, onClose } = props
  const id = useId()
  const [name, setName] = useState(initialName)
  const { isBusy, run } = useBusy()
  /**
   * Whether a name has been sent. If the response was lost, the server may have the new name. So the user can now also
   * send the initial name, to undo the change.
   */
  const [wasSent, setWasSent] = useState(false)
  const text = name.trim()
  const dot = isFileName ? initialName.lastIndexOf('.') : -1
  const stemLength = dot > 0 ? dot : initialName.length
  const submit = async (event: FormEvent) => {
    event.preventDefault()
    event.stopPropagation()
    if (!text) return
    setWasSent(true)
    if (await run(() => onSubmit(text))) onClose()
  }
  return (
    <BottomSheet
      open
      isBusy={isBusy}
      onClose={onClose}
      title={props.title}
      description={placeholder}
      hasCloseButton={false}
    >
      <form onSubmit={(event) => void submit(event)} className="grid gap-2">
        <Label htmlFor={id}>{label}</Label>
        <Input
          id={id}
          autoFocus
          value={name}
          placeholder={placeholder}
          maxLength={maxLength}
          // Selects the initial name, so that typing replaces it. A name that the user has already changed isn't
          // selected.
          onFocus={({ currentTarget }) => name === initialName && currentTarget.setSelectionRange(0, stemLength)}
          onChange={({ target }) => setName(target.value)}
        />
        <div className="mt-2 grid grid-cols-2 gap-3">
          <Button variant="secondary" size="lg" disabled={isBusy} data-bottom-sheet-close>
            取消
          </Button>
          <Button type="submit" size="lg" disabled={!text || (text === initialName && !wasSent)} busy={isBusy}>
            {submitLabel}
          </Button>
        </div>
      </form>
    </BottomSheet>
  )
}
