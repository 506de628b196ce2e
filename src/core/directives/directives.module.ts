/*
 * Gathers the attribute and element directives of this folder into one Angular module, so that a
 * feature module gets them all with a single import. The code has no logic of its own: one array
 * feeds both lists of the module, and Angular matches the selectors when it compiles templates.
 */
import { NgModule } from '@angular/core';
import { CoreAriaButtonClickDirective } from './aria-button-click';
import { CoreAutoFocusDirective } from './auto-focus';
import { CoreAutoRowsDirective } from './auto-rows';
import { CoreBackButtonDirective } from './back-button';
import { CoreButtonDirective } from './button';
import { CoreCollapsibleFooterDirective } from './collapsible-footer';
import { CoreCollapsibleHeaderDirective } from './collapsible-header';
import { CoreCollapsibleItemDirective } from './collapsible-item';
import { CoreContentDirective } from './content';
import { CoreDownloadFileDirective } from './download-file';
import { CoreExternalContentDirective } from './external-content';
import { CoreFabDirective } from './fab';
import { CoreFormatTextDirective } from './format-text';
import { CoreIconDirective } from './icon';
import { CoreLinkDirective } from './link';
import { CoreLongPressDirective } from './long-press';
import { CoreOnResizeDirective } from './on-resize';
import { CoreSearchbarDirective } from './searchbar';
import { CoreSelectOptionDirective } from './select-option';
import { CoreSupressEventsDirective } from './supress-events';
import { CoreSwipeNavigationDirective } from './swipe-navigation';
import { CoreUserLinkDirective } from './user-link';
import { CoreUserTourDirective } from './user-tour';

/**
 * A directive has to be in this array as well as in the imports above. If it is missing here, a
 * plain attribute such as `collapsible-item` stays in the template without any effect or error.
 */
const DIRECTIVES = [
  CoreAutoFocusDirective,
  CoreAutoRowsDirective,
  CoreExternalContentDirective,
  CoreFabDirective,
  CoreIconDirective,
  CoreFormatTextDirective,
  CoreLinkDirective,
  CoreLongPressDirective,
  CoreSupressEventsDirective,
  CoreUserLinkDirective,
  CoreAriaButtonClickDirective,
  CoreOnResizeDirective,
  CoreDownloadFileDirective,
  CoreCollapsibleHeaderDirective,
  CoreSwipeNavigationDirective,
  CoreCollapsibleItemDirective,
  CoreCollapsibleFooterDirective,
  CoreContentDirective,
  CoreBackButtonDirective,
  CoreButtonDirective,
  CoreUserTourDirective,
  CoreSelectOptionDirective,
  CoreSearchbarDirective,
];

/**
 * Declaring makes the directives known to this module only, and exporting passes them on to the
 * modules that import it. Sharing the array keeps both lists equal.
 */
@NgModule({
  declarations: DIRECTIVES,
  exports: DIRECTIVES,
})
export class CoreDirectivesModule {}
