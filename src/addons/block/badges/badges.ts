/*
 * Shows badges with the behaviour and template of the pre-rendered block, so a change to that
 * template shows here, too. Only the selector and the styles belong to this block.
 */
import { Component, NgModule } from '@angular/core';
import { CoreBlockPreRenderedComponent } from '@/core/features/block/components/pre-rendered-block/pre-rendered-block';
import { CoreSharedModule } from '@/core/shared.module';

/** Badges side by side. */
@Component({
  selector: 'addon-block-badges',
  templateUrl: '../../../core/features/block/components/pre-rendered-block/pre-rendered-block.html',
  styleUrl: './badges.scss',
  standalone: false,
})
export class AddonBlockBadgesComponent extends CoreBlockPreRenderedComponent {}

@NgModule({ imports: [CoreSharedModule], declarations: [AddonBlockBadgesComponent] })
export class AddonBlockBadgesComponentsModule {}
