export { LoopingVideoComponent } from './looping-video.component';
export { embedAddress, VideoFrameComponent } from './video-frame.component';
