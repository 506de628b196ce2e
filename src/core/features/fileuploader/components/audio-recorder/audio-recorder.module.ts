import { NgModule } from '@angular/core';
import { CoreSharedModule } from '@/core/shared.module';
import { CoreFileUploaderAudioHistogramComponent } from '../audio-histogram/audio-histogram';
import { CoreFileUploaderAudioRecorderComponent } from './audio-recorder';

export { CoreFileUploaderAudioRecorderComponent } from './audio-recorder';

/** Loaded when somebody records. */
@NgModule({
  imports: [CoreSharedModule],
  declarations: [CoreFileUploaderAudioHistogramComponent, CoreFileUploaderAudioRecorderComponent],
})
export class CoreFileUploaderAudioRecorderComponentModule {}
