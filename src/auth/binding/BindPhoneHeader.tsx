import { Smartphone } from 'lucide-react'
import type { WechatInfo } from '@/services/WechatAuthApi'

/** Shows for which account the phone number is needed: the signed-in account, or that of the WeChat user. */
export function BindPhoneHeader({ isDirect, wechatInfo }: { isDirect: boolean; wechatInfo: WechatInfo | null }) {
  const { avatar, nickname } = (wechatInfo ?? {}) as { avatar?: string; nickname?: string }
  return (
    <header className="grid justify-items-center gap-1 text-center">
      {isDirect && (
        <span className="mb-2 grid size-14 place-items-center rounded-full bg-primary-soft text-primary">
          <Smartphone className="size-6" />
        </span>
      )}
      {!isDirect && avatar && (
        <img src={avatar} alt="微信头像" className="mb-2 size-14 rounded-full bg-fill object-cover" />
      )}
      <h1 className="max-w-full truncate text-lg font-semibold">{isDirect ? '绑定手机号' : nickname || '微信用户'}</h1>
      <p className="text-sm text-muted-foreground">
        {isDirect ? '为了账号安全，请绑定手机号' : '首次使用微信登录，需要绑定手机号'}
      </p>
    </header>
  )
}
