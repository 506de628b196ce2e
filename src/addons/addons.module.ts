import { NgModule } from '@angular/core';
import { AddonFilterModule } from './filter/filter.module';
import { AddonModModule } from './mod/mod.module';
import { AddonRemoteThemesModule } from './remotethemes/remotethemes.module';
import { AddonStorageManagerModule } from './storagemanager/storagemanager.module';
import { AddonUserProfileFieldModule } from './userprofilefield/userprofilefield.module';
import { AddonBlockModule } from './block/block.module';
import { AddonEnrolModule } from './enrol/enrol.module';

/** Every add-on. */
@NgModule({
  imports: [
    AddonFilterModule,
    AddonModModule,
    AddonRemoteThemesModule,
    AddonStorageManagerModule,
    AddonUserProfileFieldModule,
    AddonBlockModule,
    AddonEnrolModule,
  ],
})
export class AddonsModule {}
