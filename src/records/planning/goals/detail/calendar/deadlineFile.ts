import { addDays } from '@/core/text/calendarDays'

export interface Deadline {
  id: string
  title: string
  description: string
  /** YYYY-MM-DD */
  date: string
}

/** Part of each event's UID. */
const DOMAIN = 'lanxiji.app'

const escapeText = (text: string): string => text.replace(/[\\;,]/g, '\\$&').replace(/\r?\n/g, '\\n')
const plainDate = (date: string): string => date.replaceAll('-', '')

/** The text of a calendar file (.ics) with the deadline as an all-day event. */
export function deadlineFile({ id, title, description, date }: Deadline, now = new Date()): string {
  return [
    'BEGIN:VCALENDAR',
    'VERSION:2.0',
    'PRODID:-//velmorineai//Goal Calendar//CN',
    'CALSCALE:GREGORIAN',
    'METHOD:PUBLISH',
    'BEGIN:VEVENT',
    `UID:goal-${id}@${DOMAIN}`,
    `DTSTAMP:${now.toISOString().replace(/[-:]|\.\d+/g, '')}`,
    `DTSTART;VALUE=DATE:${plainDate(date)}`,
    // In calendar files, the end date is the day after the event.
    `DTEND;VALUE=DATE:${plainDate(addDays(date, 1))}`,
    `SUMMARY:${escapeText(title)}`,
    ...(description ? [`DESCRIPTION:${escapeText(description)}`] : []),
    'END:VEVENT',
    'END:VCALENDAR',
  ].join('\r\n')
}

const MAX_TITLE_LENGTH = 20

export const deadlineFileName = (goalTitle: string): string =>
  `目标截止-${Array.from(goalTitle.replace(/[\\/:*?"<>|]/g, ''))
    .slice(0, MAX_TITLE_LENGTH)
    .join('')}.ics`
