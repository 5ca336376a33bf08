/*
 * Checks which label and page the button gets for each kind of message, and that a kind can have
 * no button.
 */
import { fireEvent, render, screen } from '@testing-library/react'
import { appRouter } from '@/core/navigation/appRouter'
import { TrackingApi } from '@/services/TrackingApi'
import { ProactiveCardActions } from './ProactiveCardActions'

// Without a goal id, the button leads to the list of goals; an id like "a/b" must be escaped.
// "toString" exists on every plain object, so this row shows that unknown kinds get the general
// button and not an inherited property.
test.each([
  { kind: 'goal_deadline', goalId: undefined, label: '查看目标：跑步', href: '/goals?seg=goals' },
  { kind: 'goal_milestone', goalId: 'a/b', label: '记录进度：跑步', href: '/goal-detail?id=a%2Fb' },
  { kind: 'mood_support', goalId: 'g', label: '写写心情', href: '/create-diary' },
  { kind: 'toString', goalId: 'g', label: '去聊聊', href: '/' },
])('the button of a proactive message opens the right page: $kind', ({ kind, goalId, label, href }) => {
  const go = vi.spyOn(appRouter, 'push').mockReturnValue()
  // The report fails here, which must not keep the page from opening.
  const report = vi.spyOn(TrackingApi, 'markProactiveClicked').mockRejectedValue(new Error('offline'))
  render(
    <ProactiveCardActions
      message={{
        id: 'm',
        role: 'assistant',
        type: 'text',
        cardType: `proactive:${kind}`,
        cardEntityId: 'p1',
        goalId,
        goal: { id: 'g', title: '跑步' },
      }}
    />,
  )
  fireEvent.click(screen.getByRole('button', { name: label }))
  expect(go).toHaveBeenCalledWith(href)
  expect(report).toHaveBeenCalledWith('p1')
})

// This kind is known but has no action, so nothing at all is rendered.
test('a message about a goal without progress has no button', () => {
  const message = { id: 'm', role: 'assistant', type: 'text', cardType: 'proactive:goal_stagnation' } as const
  expect(render(<ProactiveCardActions message={message} />).container.innerHTML).toBe('')
})
