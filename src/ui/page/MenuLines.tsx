/** The icon of the button that opens the sidebar: two lines, the lower one shorter. */
export const MenuLines = () => (
  <svg
    viewBox="0 0 24 24"
    width={20}
    height={20}
    fill="none"
    stroke="currentColor"
    strokeWidth={1.75}
    strokeLinecap="round"
    aria-hidden="true"
  >
    <path d="M4 8.5h16M4 15.5h10" />
  </svg>
)
