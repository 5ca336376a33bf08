import { FolderPlus } from 'lucide-react'
import { Button } from '@/ui/form/Button'

export const NewFolderButton = ({ onClick }: { onClick: () => void }) => (
  <Button
    variant="ghost"
    size="sm"
    aria-label="新建文件夹"
    className="-mr-2 shrink-0 px-2 font-normal"
    onClick={onClick}
  >
    <FolderPlus size={18} aria-hidden />
    <span className="max-sm:hidden">新建文件夹</span>
  </Button>
)
