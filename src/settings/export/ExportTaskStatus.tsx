import { Check, Download, LoaderCircle, X } from 'lucide-react'
import { useState, type ReactNode } from 'react'
import { usePolling } from '@/core/activity/usePolling'
import { getStoredToken } from '@/core/http/httpCore'
import { messageOf } from '@/core/text/messageOf'
import { recordsChanged } from '@/localdata/queryCache/recordsChanged'
import { cn } from '@/ui/cn'
import { Button } from '@/ui/form/Button'
import { Card } from '@/ui/page/Card'
import { ProgressBar } from '@/ui/page/ProgressBar'
import { Spinner } from '@/ui/page/Spinner'
import { buildExportFileName } from './buildExportFileName'
import { exportApi, isRunning, type ExportTask } from './exportApi'
import { openDownload } from './openDownload'

const POLL_MS = 2000

const STEP_TEXTS: Partial<Record<string, string>> = {
  查询数据: '正在查询数据...',
  下载文件: '正在下载图片和音频...',
  生成文件: '正在生成 Markdown 文件...',
  生成浏览页: '正在生成 HTML 浏览页...',
  打包压缩: '正在打包压缩...',
  上传中: '正在上传到云端...',
  完成: '导出完成',
}

interface ExportTaskStatusProps {
  taskId: string
  /** Called when there is nothing left to show: the file was deleted, or the user wants to try again. */
  onOver: () => void
  onBack: () => void
}

/** The progress of an export, and its download button once it is completed. */
export function ExportTaskStatus({ taskId, onOver, onBack }: ExportTaskStatusProps) {
  const [task, setTask] = useState<ExportTask>()
  usePolling({
    enabled: !task || isRunning(task),
    intervalMs: POLL_MS,
    resourceKey: `export:${taskId}`,
    scopeKey: getStoredToken() ?? '',
    onPoll: (signal) => exportApi.getTaskStatus(taskId, signal),
    onData: (answer) => {
      setTask(answer)
      if (!isRunning(answer)) recordsChanged('export')
      if (answer.status === 'deleted') onOver()
    },
  })

  if (!task)
    return (
      <Card className="grid justify-items-center gap-3 py-10">
        <Spinner />
        <p className="text-muted-foreground">正在连接...</p>
      </Card>
    )
  if (task.status === 'failed')
    return (
      <Card className="grid gap-4 p-5 text-center">
        <StateHeading title="导出失败" icon={<X />} tone="bg-destructive-soft text-destructive" />
        <p className="text-destructive">{task.error || '导出失败，未知错误'}</p>
        <div className="grid grid-cols-2 gap-2.5">
          <Button variant="secondary" onClick={onBack}>
            返回
          </Button>
          <Button onClick={onOver}>重试</Button>
        </div>
      </Card>
    )
  if (task.status === 'completed') return <FinishedExport taskId={taskId} savedAs={task.filename} />

  const progress = task.progress ?? 0
  const step = task.currentStep ?? '准备中'
  return (
    <Card className="p-5">
      <StateHeading title="正在导出" icon={<LoaderCircle className="animate-spin" />} tone="bg-fill text-primary" />
      <p className="mb-4 text-center text-muted-foreground">{STEP_TEXTS[step] ?? step}</p>
      <ProgressBar value={progress} ariaLabel="导出进度" />
      <p className="mt-1.5 text-right text-xs text-muted-foreground tabular-nums">{progress}%</p>
    </Card>
  )
}

const StateHeading = ({ title, icon, tone }: { title: string; icon: ReactNode; tone: string }) => (
  <div className="grid justify-items-center gap-2 pt-3">
    <span aria-hidden className={cn('grid size-14 place-items-center rounded-full *:size-7', tone)}>
      {icon}
    </span>
    <h2 className="text-base font-semibold">{title}</h2>
  </div>
)

function FinishedExport({ taskId, savedAs }: { taskId: string; savedAs?: string }) {
  const [filename] = useState(() => savedAs || buildExportFileName(new Date()))
  const [error, setError] = useState('')
  const [isAsking, setIsAsking] = useState(false)
  const download = async () => {
    setError('')
    setIsAsking(true)
    try {
      await openDownload(() => exportApi.getDownloadUrl(taskId))
    } catch (failure) {
      setError(messageOf(failure, '下载失败'))
    }
    setIsAsking(false)
  }
  return (
    <Card className="grid gap-4 p-5">
      <StateHeading title="导出完成" icon={<Check />} tone="bg-success-soft text-success" />
      <div className="grid gap-1 rounded-inner bg-fill p-3.5 text-muted-foreground">
        <p className="wrap-anywhere text-foreground">文件：{filename}</p>
        <p>解压后打开 index.html 即可浏览数据，支持图文查看和语音播放。</p>
        <p>下载链接 7 天内有效，请及时保存。</p>
      </div>
      <Button busy={isAsking} onClick={() => void download()}>
        {!isAsking && <Download size={16} aria-hidden />}
        下载 ZIP
      </Button>
      {error && (
        <p role="alert" className="text-destructive">
          {error}
        </p>
      )}
    </Card>
  )
}
