import { NgModule } from '@angular/core';
import { CoreSharedModule } from '@/core/shared.module';
import { CoreFileUploaderAudioHistogramComponent } from '../audio-histogram/audio-histogram';
import { CoreFileUploaderAudioRecorderComponent } from './audio-recorder';

export { CoreFileUploaderAudioRecorderComponent } from './audio-recorder';

/** This module is only loaded when somebody records sound. */
@NgModule({
  imports: [CoreSharedModule],
  declarations: [CoreFileUploaderAudioHistogramComponent, CoreFileUploaderAudioRecorderComponent],
})
export class CoreFileUploaderAudioRecorderComponentModule {}
