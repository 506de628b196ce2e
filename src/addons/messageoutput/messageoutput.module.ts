/*
 * Importing this module brings in the airnotifier module; it declares nothing itself.
 */
import { NgModule } from '@angular/core';
import { AddonMessageOutputAirnotifierModule } from './airnotifier/airnotifier.module';

@NgModule({ imports: [AddonMessageOutputAirnotifierModule] })
export class AddonMessageOutputModule {}
