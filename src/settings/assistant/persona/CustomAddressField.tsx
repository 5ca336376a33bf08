import { Input } from '@/ui/form/Input'
import { useSettingText } from './useSettingText'

/** How the assistant addresses the user. */
export function CustomAddressField({ address }: { address: string }) {
  const field = useSettingText(address, (text) => {
    const customAddress = text.trim()
    return customAddress && customAddress !== address ? { addressMode: 'custom', customAddress } : {}
  })
  return (
    <div className="pr-4 pb-3 pl-15.5">
      <Input aria-label="自定义称呼" placeholder="输入自定义称呼" {...field} />
    </div>
  )
}
