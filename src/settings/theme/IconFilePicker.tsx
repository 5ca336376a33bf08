import { useEffect, useEffectEvent, useRef } from 'react'
import { toast } from 'sonner'
import { useMediaUpload } from '@/services/uploads/useMediaUpload'
import type { FilePickerProps } from './ThemeIconReplacementSection'

/** Takes pictures from the device into the drive, where a theme finds them. */
export function IconFilePicker({ open, onOpenChange, onConfirm }: FilePickerProps) {
  const input = useRef<HTMLInputElement>(null)
  const { uploadFile } = useMediaUpload()
  const giveUp = useEffectEvent(() => onOpenChange(false))
  useEffect(() => {
    const field = input.current
    if (!open || !field) return
    const cancel = () => giveUp()
    field.addEventListener('cancel', cancel)
    field.click()
    return () => field.removeEventListener('cancel', cancel)
  }, [open])

  const upload = async (files: File[]) => {
    const notice = toast.loading('正在上传图片…')
    try {
      const picked = await Promise.all(
        files.map(async (file) => {
          const { id, url } = await uploadFile(file)
          return { fileId: id, url, filename: file.name, type: file.type.startsWith('image/') ? 'image' : 'file' }
        }),
      )
      onConfirm(picked)
    } catch {
      toast.error('上传失败，请重试')
      onOpenChange(false)
    }
    toast.dismiss(notice)
  }
  return (
    <input
      ref={input}
      type="file"
      hidden
      multiple
      accept="image/*"
      aria-label="选择图标图片"
      onChange={({ target }) => {
        const files = [...(target.files ?? [])]
        target.value = ''
        if (files.length) void upload(files)
        else onOpenChange(false)
      }}
    />
  )
}
