import { useId, useState, type FormEvent } from 'react'
import { messageOf } from '@/core/text/messageOf'
import type { CreatedApiKey } from '@/services/ApiKeysApi'
import { Button } from '@/ui/form/Button'
import { Input } from '@/ui/form/Input'
import { Label } from '@/ui/form/Label'
import { useBusy } from '@/ui/form/useBusy'
import {
  Dialog,
  DialogClose,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '@/ui/overlays/Dialog'
import { useFocusAfterSaving } from '@/ui/overlays/useFocusAfterSaving'
import { createKey } from './createKey'

interface CreateKeyDialogProps {
  onClose: () => void
  onCreated: (key: CreatedApiKey) => void
}

export function CreateKeyDialog({ onClose, onCreated }: CreateKeyDialogProps) {
  const id = useId()
  const [name, setName] = useState('')
  const [fault, setFault] = useState('')
  const { isBusy, run } = useBusy()
  useFocusAfterSaving(isBusy)
  const create = async () => {
    if (!name.trim()) return setFault('请输入 API Key 名称')
    setFault('')
    await run(async () => {
      try {
        onCreated(await createKey(name.trim()))
      } catch (failure) {
        setFault(messageOf(failure, '创建 API Key 失败'))
        throw failure
      }
    })
  }
  const submit = (event: FormEvent) => {
    event.preventDefault()
    void create()
  }
  return (
    <Dialog open onOpenChange={() => isBusy || onClose()}>
      <DialogContent className="sm:max-w-md">
        <DialogHeader>
          <DialogTitle>创建 API Key</DialogTitle>
          <DialogDescription>为你的 API Key 起一个名字，方便识别用途</DialogDescription>
        </DialogHeader>
        <form onSubmit={submit} className="grid gap-4">
          <div inert={isBusy} className="grid gap-2">
            <Label htmlFor={id}>名称</Label>
            <Input
              id={id}
              autoFocus
              value={name}
              maxLength={50}
              placeholder="例如：我的 MCP 服务"
              autoComplete="off"
              aria-invalid={!!fault}
              aria-describedby={`${id}fault`}
              onChange={({ target }) => {
                setName(target.value)
                setFault('')
              }}
            />
            <p id={`${id}fault`} role="alert" className="text-xs text-destructive empty:hidden">
              {fault}
            </p>
          </div>
          <DialogFooter>
            <DialogClose asChild>
              <Button variant="outline" disabled={isBusy}>
                取消
              </Button>
            </DialogClose>
            <Button type="submit" busy={isBusy}>
              创建
            </Button>
          </DialogFooter>
        </form>
      </DialogContent>
    </Dialog>
  )
}
