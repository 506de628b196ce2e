import { NgModule } from '@angular/core';
import { CoreSharedModule } from '@/core/shared.module';
import { CoreMainMenuUserButtonComponent } from './user-menu-button/user-menu-button';
import { CoreMainMenuUserMenuTourComponent } from './user-menu-tour/user-menu-tour';
import { CoreMainMenuUserMenuComponent } from './user-menu/user-menu';

const COMPONENTS = [CoreMainMenuUserButtonComponent, CoreMainMenuUserMenuComponent, CoreMainMenuUserMenuTourComponent];

/** Has the button of the user menu, which the first page of each tab shows. */
@NgModule({ imports: [CoreSharedModule], declarations: COMPONENTS, exports: COMPONENTS })
export class CoreMainMenuComponentsModule {}
