import { Globe } from 'lucide-react'
import { useWebPagePicture } from '@/previews/webpages/useWebPagePicture'
import type { DriveItem } from '@/services/driveApi'
import { TilePicture } from '../album/PhotoRows'

/** The page's screenshot, which fills the tile. Shows a globe until there is one. */
export function WebPageThumbnail({ page, isPrivate }: { page: DriveItem; isPrivate: boolean }) {
  const picture = useWebPagePicture(isPrivate ? '' : (page.webPageToken ?? ''), page.thumbnailUrl)
  return picture ? <TilePicture src={picture} isPrivate={isPrivate} isPage /> : <Globe aria-hidden />
}
