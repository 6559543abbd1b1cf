export { GrowthHeader, GrowthLoadFailed, GrowthSkeleton } from './growth/Widgets.tsx'
