import { fileKindFromName } from './fileKinds'

const OFFICE = 'application/vnd.openxmlformats-officedocument.'

const EXTENSIONS: Partial<Record<string, string>> = {
  'application/pdf': 'pdf',
  [`${OFFICE}wordprocessingml.document`]: 'docx',
  [`${OFFICE}spreadsheetml.sheet`]: 'xlsx',
  [`${OFFICE}presentationml.presentation`]: 'pptx',
  'application/vnd.ms-powerpoint': 'ppt',
  'application/zip': 'zip',
  'text/markdown': 'md',
  'text/html': 'html',
  'text/csv': 'csv',
  'text/plain': 'txt',
}

/**
 * The preview chooses its viewer by the file name's extension. If the preview doesn't know this extension, the one of
 * the MIME type is added to the name. The user may have renamed the file without its extension.
 */
export function previewNameOf({ filename, mimeType = '' }: { filename?: string; mimeType?: string }): string {
  const name = filename || '文件'
  const extension = EXTENSIONS[mimeType.split(';')[0]!.trim()]
  return extension && fileKindFromName(name) === 'unsupported' ? `${name}.${extension}` : name
}
