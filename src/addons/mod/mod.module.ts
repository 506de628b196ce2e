import { NgModule } from '@angular/core';

/** Every type of activity. Courses show those that are not here yet with a way into the browser. */
@NgModule({
  imports: [],
})
export class AddonModModule {}
