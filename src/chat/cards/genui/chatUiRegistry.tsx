import { defineRegistry } from '@json-render/react'
import { ThemeCard } from '@/shell/theme/ThemeCard'
import { ActionButton } from './answers/ActionButton'
import { ChatChoice } from './answers/ChatChoice'
import { ChatSuggestion } from './answers/ChatSuggestion'
import { ChoiceGroup } from './answers/ChoiceGroup'
import { OperationApproval } from './approval/OperationApproval'
import { ChatUiCatalog, type UiElement } from './catalog/ChatUiCatalog'
import { ChartView } from './charts/ChartView'
import { Metric, Progress, Rating } from './data/figureElements'
import { Badge, KeyValue, List, Table, Timeline } from './data/listElements'
import { Card } from './layout/Card'
import { Code, Divider, Grid, Heading, Stack, Text } from './layout/layoutElements'
import { Callout, Image, Quote } from './layout/quoteElements'
import { XiaohongshuDraft } from './publish/XiaohongshuDraft'

/** Passes on only these two props: a reply must not be able to show the button that deletes the theme. */
const AppTheme = ({ props: { themeId = '', title } }: UiElement<'AppTheme'>) => (
  <ThemeCard themeId={themeId} title={title} />
)

/** The React component for each component of the catalogue. */
export const { registry: chatUiRegistry } = defineRegistry(ChatUiCatalog, {
  components: {
    AppTheme,
    Badge,
    Button: ActionButton,
    Callout,
    Card,
    Chart: ChartView,
    ChatChoice,
    ChatSuggestion,
    ChoiceGroup,
    Code,
    Divider,
    Grid,
    Heading,
    Image,
    KeyValue,
    List,
    Metric,
    OperationApproval,
    Progress,
    Quote,
    Rating,
    Stack,
    Table,
    Text,
    Timeline,
    XiaohongshuDraft,
  },
})
