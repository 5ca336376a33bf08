/** The words of a markdown text without its marks, for quotes, previews and excerpts. */
export const markdownToPlainText = (markdown: string): string =>
  markdown
    // The source of a picture is no text to read.
    .replace(/^[ \t]*```mermaid\b[\s\S]*?^[ \t]*```[ \t]*$/gm, '')
    // Around code, whose ticks would be taken for those of a word.
    .replace(/^[ \t]*(?:`{3,}|~{3,})[^`\n]*$/gm, '')
    .replace(/^#{1,6}\s+/gm, '')
    .replace(/^[ \t]*>\s?/gm, '')
    .replace(/^[ \t]*(?:[-*+]|\d+\.)[ \t]+(?:\[[ xX]\][ \t]+)?/gm, '')
    // Tables: the line below the head, then what stands between the cells.
    .replace(/^[ \t]*\|?(?:[ \t]*:?-+:?[ \t]*\|)+(?:[ \t]*:?-+:?)?[ \t]*\n/gm, '')
    .replace(/^[ \t]*\|(.+)\|[ \t]*$/gm, (_, cells: string) =>
      cells
        .split('|')
        .map((cell) => cell.trim())
        .join('，'),
    )
    .replace(/^[ \t]*(?:-{3,}|\*{3,}|_{3,})[ \t]*$/gm, '')
    .replace(/!\[([^\]]*)\]\([^)]*\)/g, '$1')
    .replace(/\[([^\]]+)\]\([^)]*\)/g, '$1')
    .replace(/`([^`]+)`|<br\s*\/?>|<\/?u>/gi, (found, code?: string) => code ?? (/^<br/i.test(found) ? '\n' : ''))
    .replace(/\*\*([^*]+)\*\*/g, '$1')
    .replace(/(^|[^*])\*([^*\n]+)\*/g, '$1$2')
    .replace(/(^|[^_])_([^_\n]+)_/g, '$1$2')
    .replace(/~~([^~]+)~~/g, '$1')
    // Between Latin letters it compares.
    .replace(/(^|[^A-Za-z\d])==(?!\s)(.+?)==(?![A-Za-z\d])/gm, '$1$2')
    .replace(/\n{3,}/g, '\n\n')
    .trim()
