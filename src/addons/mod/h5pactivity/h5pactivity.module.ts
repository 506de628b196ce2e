import { NgModule } from '@angular/core';

@NgModule({})
export class AddonModH5PActivityModule {}
