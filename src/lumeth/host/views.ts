// One file to fetch for both: each leads to the other, and they share their texts.
export { HostListingForm } from './HostListingForm.tsx'
export { HostPage } from './HostPage.tsx'
