/** Two speech bubbles, as people know them from WeChat. */
export const WechatIcon = ({ size = 20 }: { size?: number }) => (
  <svg
    width={size}
    height={size}
    viewBox="0 0 24 24"
    fill="none"
    stroke="currentColor"
    strokeWidth={1.75}
    strokeLinecap="round"
    strokeLinejoin="round"
    aria-hidden="true"
  >
    <path d="M15.7 8A6.8 5.8 0 1 0 4.6 13.4L3.9 16 6.4 14.4A6.8 5.8 0 0 0 7.8 14.7M19.3 18.4A5.4 4.6 0 1 0 17.8 19.2L20 20.6Z" />
    <path d="M6.8 7.7h.01M11.2 7.7h.01M14 14h.01M17.6 14h.01" />
  </svg>
)
