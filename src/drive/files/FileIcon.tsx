import { fileExtension, fileKindStyle } from '@/media/files/fileKinds'
import { cn } from '@/ui/cn'

const TONES: Partial<Record<string, string>> = {
  pdf: 'text-destructive',
  ppt: 'text-warning',
  pptx: 'text-warning',
  xls: 'text-success',
  xlsx: 'text-success',
  csv: 'text-success',
  doc: 'text-info',
  docx: 'text-info',
}

/** Documents have no thumbnail, so their icon and colour show the type. */
export function FileIcon({ name }: { name: string }) {
  const { icon: Icon } = fileKindStyle(name)
  return <Icon aria-hidden className={cn(TONES[fileExtension(name)] ?? 'text-muted-foreground')} />
}
