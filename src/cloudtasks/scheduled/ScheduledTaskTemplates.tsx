import { formatScheduleTemplateLabel, SCHEDULE_TEMPLATES, type SchedulePreset } from './scheduleTables'

/** Templates for scheduled tasks. A tap only fills the form. */
export const ScheduledTaskTemplates = ({ onPick }: { onPick: (preset: SchedulePreset) => void }) => (
  <section aria-label="灵感模板">
    <h2 className="px-1 text-sm font-semibold">灵感模板</h2>
    <p className="px-1 pb-2 text-xs text-muted-foreground">点一下先填进表单，改成你自己的再创建</p>
    <div className="-mx-5 flex snap-x scroll-px-5 [scrollbar-width:none] gap-2 overflow-x-auto px-5 pointer-fine:[scrollbar-width:thin]">
      {SCHEDULE_TEMPLATES.map((template) => {
        const { id, icon: Icon, name, hint, ...preset } = template
        return (
          <button
            key={id}
            type="button"
            onClick={() => onPick({ ...preset, title: name })}
            className="ui-pressable flex w-40 shrink-0 snap-start flex-col gap-1 rounded-card bg-fill p-3 text-left hover:bg-fill-hover"
          >
            <Icon size={18} strokeWidth={1.75} aria-hidden className="text-muted-foreground" />
            <span className="text-sm font-semibold">{name}</span>
            <span className="line-clamp-2 text-xs text-muted-foreground">{hint}</span>
            <span className="mt-auto pt-1 text-xs tabular-nums">{formatScheduleTemplateLabel(template)}</span>
          </button>
        )
      })}
    </div>
  </section>
)
