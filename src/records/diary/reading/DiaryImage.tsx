import { useEffect, useState, type ImgHTMLAttributes } from 'react'
import { isLocalId } from '@/core/storage/localIds'
import { fileStorageService } from '@/localdata/files/fileStorageService'
import { ImagePlaceholder } from '@/media/images/ImagePlaceholder'
import { OfflineAwareImage } from '@/media/images/OfflineAwareImage'
import { cn } from '@/ui/cn'

interface DiaryImageProps extends Omit<ImgHTMLAttributes<HTMLImageElement>, 'src'> {
  imageId?: string
  url?: string
  /** The thumbnail, shown if the photo itself can't be loaded. Offline, this device may have only the thumbnail. */
  smallUrl?: string | null
}

/** A photo of a diary; one that waits for its upload is shown from this device. */
export function DiaryImage({ imageId, url = '', smallUrl, alt = '', ...rest }: DiaryImageProps) {
  const deviceUrl = useDeviceUrl(imageId && isLocalId(imageId) ? imageId : undefined)
  const source = deviceUrl || url
  const placeholder = { size: 'block', alt, className: cn(rest.className, 'my-0'), style: rest.style } as const
  if (!source) return <ImagePlaceholder {...placeholder} />
  return (
    <OfflineAwareImage
      {...rest}
      src={source}
      alt={alt}
      fallback={({ offline }) =>
        smallUrl && smallUrl !== source ? (
          <DiaryImage {...rest} url={smallUrl} alt={alt} />
        ) : (
          <ImagePlaceholder {...placeholder} offline={offline} />
        )
      }
    />
  )
}

/** The object URL of a file on this device. It is released when the picture is unmounted. */
function useDeviceUrl(fileId: string | undefined): string | undefined {
  const [found, setFound] = useState<{ fileId: string; url: string }>()
  useEffect(() => {
    if (!fileId) return undefined
    let own: string | null = null
    let hasLeft = false
    const release = () => {
      if (own?.startsWith('blob:')) URL.revokeObjectURL(own)
    }
    void fileStorageService
      .getLocalUrl(fileId)
      .catch(() => null)
      .then((url) => {
        own = url
        if (hasLeft) release()
        else if (url) setFound({ fileId, url })
      })
    return () => {
      hasLeft = true
      release()
    }
  }, [fileId])
  return found?.fileId === fileId ? found?.url : undefined
}
