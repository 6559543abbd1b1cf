export { GrowthHeader, GrowthLoadFailed, GrowthSkeleton } from './growth/Widgets.tsx'
export { BranchPathScreen } from './map/BranchPathScreen.tsx'
export { GrowthMapScreen } from './map/GrowthMapScreen.tsx'
