import { NgModule } from '@angular/core';
import { CoreSharedModule } from '@/core/shared.module';
import { CoreCompileHtmlComponent } from './compile-html';

/** For whoever shows templates of a site. */
@NgModule({
  imports: [CoreSharedModule],
  declarations: [CoreCompileHtmlComponent],
  exports: [CoreCompileHtmlComponent],
})
export class CoreCompileHtmlComponentModule {}
