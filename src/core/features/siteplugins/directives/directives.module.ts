/*
 * Declares the four directives and makes them available to modules that import this one.
 */
import { NgModule } from '@angular/core';
import { CoreSitePluginsCallWSDirective } from './call-ws';
import { CoreSitePluginsCallWSNewContentDirective } from './call-ws-new-content';
import { CoreSitePluginsCallWSOnLoadDirective } from './call-ws-on-load';
import { CoreSitePluginsNewContentDirective } from './new-content';

/**
 * Serves as both declarations and exports: a directive that was only declared would do nothing in
 * the templates of other modules.
 */
const DIRECTIVES = [
  CoreSitePluginsCallWSDirective,
  CoreSitePluginsCallWSNewContentDirective,
  CoreSitePluginsCallWSOnLoadDirective,
  CoreSitePluginsNewContentDirective,
];

/** What the templates of site plugins act with. */
@NgModule({ declarations: DIRECTIVES, exports: DIRECTIVES })
export class CoreSitePluginsDirectivesModule {}
