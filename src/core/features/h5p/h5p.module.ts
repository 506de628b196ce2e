import { NgModule } from '@angular/core';

@NgModule({})
export class CoreH5PModule {}
