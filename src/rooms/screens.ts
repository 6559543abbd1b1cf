export { StageControlButton } from './live/parts/StageControlButton.tsx'
