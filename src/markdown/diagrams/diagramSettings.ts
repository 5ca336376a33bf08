/** The settings for Mermaid, with the theme colours that apply to `box`. */
export function diagramSettings(box: HTMLElement) {
  const style = getComputedStyle(box)
  const read = (name: string, otherwise: string) => style.getPropertyValue(name).trim() || otherwise
  const background = read('--background', 'rgba(15, 15, 25, 1)')
  const foreground = read('--foreground', 'rgba(248, 250, 252, 1)')
  const card = read('--card', 'rgba(30, 25, 45, 1)')
  const border = read('--border', 'rgba(75, 70, 90, 1)')
  const primary = read('--primary', 'rgba(139, 92, 246, 1)')
  const fontFamily = style.fontFamily || 'inherit'
  return {
    startOnLoad: false,
    securityLevel: 'strict' as const,
    suppressErrorRendering: true,
    // The text of a diagram may contain settings, but not these: they could add markup or styles, or block the page.
    secure: [
      'secure',
      'securityLevel',
      'startOnLoad',
      'maxTextSize',
      'suppressErrorRendering',
      'maxEdges',
      'themeCSS',
      'themeVariables',
      'fontFamily',
      'altFontFamily',
      'htmlLabels',
      'flowchart',
      'dompurifyConfig',
    ],
    htmlLabels: false,
    theme: 'base' as const,
    fontFamily,
    flowchart: { htmlLabels: false, curve: 'basis' as const, useMaxWidth: false },
    themeVariables: {
      darkMode: isDark(background),
      background,
      fontFamily,
      fontSize: '14px',
      primaryColor: card,
      primaryTextColor: foreground,
      primaryBorderColor: primary,
      secondaryColor: card,
      secondaryTextColor: foreground,
      secondaryBorderColor: border,
      tertiaryColor: background,
      tertiaryTextColor: foreground,
      tertiaryBorderColor: border,
      lineColor: primary,
      textColor: foreground,
      mainBkg: card,
      nodeBorder: primary,
      nodeTextColor: foreground,
      clusterBkg: background,
      clusterBorder: border,
      titleColor: foreground,
      edgeLabelBackground: background,
    },
  }
}

function isDark(color: string): boolean {
  const hex = /^#([\da-f]{2})([\da-f]{2})([\da-f]{2})$/i.exec(color)
  const channels = hex
    ? hex.slice(1).map((part) => parseInt(part, 16))
    : /^rgba?\(/.test(color)
      ? color.match(/[\d.]+/g)!.map(Number)
      : [0, 0, 0]
  const [red = 0, green = 0, blue = 0] = channels
  return (0.2126 * red + 0.7152 * green + 0.0722 * blue) / 255 < 0.5
}
