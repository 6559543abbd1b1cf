export { RemoteVideoFill, SelfVideo } from './widgets/RemoteVideo.tsx'
