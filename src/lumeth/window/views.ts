// One file to fetch: whoever opens one of these views goes on to the next.
export { CareRequestPage } from '../request/CareRequestForm.tsx'
export { CareWindowDetail } from './CareWindowDetail.tsx'
export { MyWindowsList } from './MyWindowsList.tsx'
