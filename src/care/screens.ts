export { AssistantSwitchOffRow } from './assistant/AssistantSwitchOffRow.tsx'
