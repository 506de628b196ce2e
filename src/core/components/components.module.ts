/*
 * Makes the shared components usable in the templates of other modules. One array names the
 * component classes, and the module gives this same array to Angular twice: once to declare them,
 * so that they can use each other and the imported modules in their templates, and once to export
 * them. A feature module that imports this one can then write tags such as core-context-menu or
 * core-course-image. Nothing runs here besides that wiring, and the module class has no state and
 * no providers of its own.
 */
import { NgModule } from '@angular/core';
import { CommonModule } from '@angular/common';
import { FormsModule } from '@angular/forms';
import { TranslateModule } from '@ngx-translate/core';
import { CoreDirectivesModule } from '@/core/directives/directives.module';
import { IonicModule } from '@/core/ionic';
import { CorePipesModule } from '@/core/pipes/pipes.module';
import { CoreAttachmentsComponent } from './attachments/attachments';
import { CoreBSTooltipComponent } from './bs-tooltip/bs-tooltip';
import { CoreButtonWithSpinnerComponent } from './button-with-spinner/button-with-spinner';
import { CoreChartComponent } from './chart/chart';
import { CoreChronoComponent } from './chrono/chrono';
import { CoreComboboxComponent } from './combobox/combobox';
import { CoreContextMenuItemComponent } from './context-menu-item/context-menu-item';
import { CoreContextMenuPopoverComponent } from './context-menu-popover/context-menu-popover';
import { CoreContextMenuComponent } from './context-menu/context-menu';
import { CoreCourseImageComponent } from './course-image/course-image';
import { CoreDatetimeComponent } from './datetime/datetime';
import { CoreDownloadRefreshComponent } from './download-refresh/download-refresh';
import { CoreDynamicComponent } from './dynamic/dynamic';
import { CoreEmptyBoxComponent } from './empty-box/empty-box';
import { CoreErrorInfoComponent } from './error-info/error-info';
import { CoreFileComponent } from './file/file';
import { CoreFilesComponent } from './files/files';
import { CoreGroupSelectorComponent } from './group-selector/group-selector';
import { CoreHorizontalScrollControlsComponent } from './horizontal-scroll-controls/horizontal-scroll-controls';
import { CoreIframeComponent } from './iframe/iframe';
import { CoreInfiniteLoadingComponent } from './infinite-loading/infinite-loading';
import { CoreInputErrorsComponent } from './input-errors/input-errors';
import { CoreLoadErrorComponent } from './load-error/load-error';
import { CoreLoadingComponent } from './loading/loading';
import { CoreLocalFileComponent } from './local-file/local-file';
import { CoreMarkRequiredComponent } from './mark-required/mark-required';
import { CoreMessageComponent } from './message/message';
import { CoreModIconComponent } from './mod-icon/mod-icon';
import { CoreNavBarButtonsComponent } from './nav-bar-buttons/nav-bar-buttons';
import { CoreNavigationBarComponent } from './navigation-bar/navigation-bar';
import { CoreProgressBarComponent } from './progress-bar/progress-bar';
import { CoreRecaptchaComponent } from './recaptcha/recaptcha';
import { CoreRefreshButtonModalComponent } from './refresh-button-modal/refresh-button-modal';
import { CoreSendMessageFormComponent } from './send-message-form/send-message-form';
import { CoreSheetModalComponent } from './sheet-modal/sheet-modal';
import { CoreShowPasswordComponent } from './show-password/show-password';
import { CoreSitePickerComponent } from './site-picker/site-picker';
import { CoreSpacerComponent } from './spacer/spacer';
import { CoreSplitViewComponent } from './split-view/split-view';
import { CoreStyleComponent } from './style/style';
import { CoreSwipeNavigationTourComponent } from './swipe-navigation-tour/swipe-navigation-tour';
import { CoreSwipeSlidesComponent } from './swipe-slides/swipe-slides';
import { CoreTabComponent } from './tab/tab';
import { CoreTabsOutletComponent } from './tabs-outlet/tabs-outlet';
import { CoreTabsComponent } from './tabs/tabs';
import { CoreTimerComponent } from './timer/timer';
import { CoreUserAvatarComponent } from './user-avatar/user-avatar';

/**
 * A new component needs an entry here as well as its import above; without the entry, its tag is
 * an unknown element in the templates that rely on this module. The classes have to be declared
 * with `standalone: false`, as core-context-menu is, because Angular refuses standalone ones in
 * `declarations`. A class may also belong to one NgModule at most, so an entry must not be
 * declared elsewhere too. The order has no effect, and CoreContextMenuPopoverComponent is listed
 * although the menu opens it by its class and not by a tag.
 */
const COMPONENTS = [
  CoreAttachmentsComponent,
  CoreBSTooltipComponent,
  CoreButtonWithSpinnerComponent,
  CoreChartComponent,
  CoreChronoComponent,
  CoreContextMenuComponent,
  CoreContextMenuItemComponent,
  CoreContextMenuPopoverComponent,
  CoreCourseImageComponent,
  CoreDatetimeComponent,
  CoreDownloadRefreshComponent,
  CoreDynamicComponent,
  CoreEmptyBoxComponent,
  CoreErrorInfoComponent,
  CoreFileComponent,
  CoreFilesComponent,
  CoreGroupSelectorComponent,
  CoreIframeComponent,
  CoreInfiniteLoadingComponent,
  CoreInputErrorsComponent,
  CoreLoadErrorComponent,
  CoreLoadingComponent,
  CoreLocalFileComponent,
  CoreMarkRequiredComponent,
  CoreMessageComponent,
  CoreModIconComponent,
  CoreNavBarButtonsComponent,
  CoreNavigationBarComponent,
  CoreProgressBarComponent,
  CoreRecaptchaComponent,
  CoreSendMessageFormComponent,
  CoreShowPasswordComponent,
  CoreSitePickerComponent,
  CoreSplitViewComponent,
  CoreStyleComponent,
  CoreSwipeSlidesComponent,
  CoreTabComponent,
  CoreTabsComponent,
  CoreTabsOutletComponent,
  CoreTimerComponent,
  CoreUserAvatarComponent,
  CoreComboboxComponent,
  CoreSpacerComponent,
  CoreHorizontalScrollControlsComponent,
  CoreSwipeNavigationTourComponent,
  CoreRefreshButtonModalComponent,
  CoreSheetModalComponent,
];

/**
 * The imports serve the templates of the components declared here and go no further, since
 * `exports` holds just the components. A module that imports this one and wants ngModel or the
 * translate pipe in its own templates must therefore import FormsModule or TranslateModule itself.
 * Declarations and exports share one array, so a component can't be declared but forgotten in the
 * exports. The directives and pipes modules are imported here, so neither may import this module
 * in return: that would make a circle that Angular can't resolve.
 */
@NgModule({
  imports: [CommonModule, IonicModule, FormsModule, TranslateModule, CoreDirectivesModule, CorePipesModule],
  declarations: COMPONENTS,
  exports: COMPONENTS,
})
export class CoreComponentsModule {}
