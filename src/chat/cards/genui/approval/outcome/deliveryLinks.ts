import type { RemoteJobProposal } from '@/services/ProposalsApi'
import { isSafeDeliveryRoute } from './isSafeDeliveryRoute'
import { parseDeliveryDownload, type DeliveryDownload } from './parseDeliveryDownload'

interface DeliveryLink {
  label: string
  href: string
  /** The file to download; without it the link opens a page. */
  download?: DeliveryDownload
}

/** The links in the results of a proposal. Addresses that are not allowed are left out. */
export function deliveryLinks({ results }: RemoteJobProposal): DeliveryLink[] {
  return (results ?? []).flatMap(({ ok, type, delivery }) => {
    const offered =
      delivery ?? (type === 'create_app_theme' && { href: '/profile/theme?tab=library', label: '查看我的主题' })
    if (!ok || !offered || typeof offered.href !== 'string') return []
    const { href, label } = offered
    const download = parseDeliveryDownload(type, href)
    if (download) return { label, href, download }
    return isSafeDeliveryRoute(href) ? { label, href } : []
  })
}
