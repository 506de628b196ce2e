/*
 * Declares the components that show blocks and exports the same set, so that a module importing
 * this one can use their selectors in its templates. Two of the classes are also exported by name,
 * for code that refers to a component by its class.
 */
import { NgModule } from '@angular/core';
import { CoreSharedModule } from '@/core/shared.module';
import { CoreBlockComponent } from './block/block';
import { CoreBlockOnlyTitleComponent } from './only-title-block/only-title-block';
import { CoreBlockPreRenderedComponent } from './pre-rendered-block/pre-rendered-block';
import { CoreBlockSideBlocksComponent } from './side-blocks/side-blocks';
import { CoreBlockSideBlocksButtonComponent } from './side-blocks-button/side-blocks-button';
import { CoreBlockSideBlocksTourComponent } from './side-blocks-tour/side-blocks-tour';

export { CoreBlockOnlyTitleComponent } from './only-title-block/only-title-block';
export { CoreBlockPreRenderedComponent } from './pre-rendered-block/pre-rendered-block';

/**
 * Used for both declarations and exports, so a component added here is at once usable in importing
 * modules.
 */
const COMPONENTS = [
  CoreBlockComponent,
  CoreBlockOnlyTitleComponent,
  CoreBlockPreRenderedComponent,
  CoreBlockSideBlocksComponent,
  CoreBlockSideBlocksButtonComponent,
  CoreBlockSideBlocksTourComponent,
];

/** The components that show the blocks of a page. */
@NgModule({ imports: [CoreSharedModule], declarations: COMPONENTS, exports: COMPONENTS })
export class CoreBlockComponentsModule {}
