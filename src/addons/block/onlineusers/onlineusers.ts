/*
 * Displays the people online through the general component for pre-rendered blocks, adding only a
 * selector and styles of its own.
 */
import { Component, NgModule } from '@angular/core';
import { CoreBlockPreRenderedComponent } from '@/core/features/block/components/pre-rendered-block/pre-rendered-block';
import { CoreSharedModule } from '@/core/shared.module';

/** People who are online. */
@Component({
  selector: 'addon-block-online-users',
  templateUrl: '../../../core/features/block/components/pre-rendered-block/pre-rendered-block.html',
  styleUrl: './onlineusers.scss',
  standalone: false,
})
export class AddonBlockOnlineUsersComponent extends CoreBlockPreRenderedComponent {}

/**
 * The module is needed because the component is not standalone and takes its template's building
 * blocks from here.
 */
@NgModule({ imports: [CoreSharedModule], declarations: [AddonBlockOnlineUsersComponent] })
export class AddonBlockOnlineUsersComponentsModule {}
