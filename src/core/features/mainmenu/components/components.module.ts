import { NgModule } from '@angular/core';
import { CoreSharedModule } from '@/core/shared.module';
import { CoreMainMenuUserButtonComponent } from './user-menu-button/user-menu-button';
import { CoreMainMenuUserMenuTourComponent } from './user-menu-tour/user-menu-tour';
import { CoreMainMenuUserMenuComponent } from './user-menu/user-menu';

const COMPONENTS = [CoreMainMenuUserButtonComponent, CoreMainMenuUserMenuComponent, CoreMainMenuUserMenuTourComponent];

/** The button of the user menu, for the first pages of tabs. */
@NgModule({ imports: [CoreSharedModule], declarations: COMPONENTS, exports: COMPONENTS })
export class CoreMainMenuComponentsModule {}
