/*
 * Connects glossaries with the rest of the app when it starts: routes, database tables and the
 * handlers for course modules, prefetching, syncing, links and tags. The pages and the prefetch
 * handler are reached through dynamic imports, so their modules are requested when first needed.
 * An entry can be reached in three ways: by its slug alone, through a glossary opened by course
 * and module id, or from a glossary among the contents of a course. In the last case the routes
 * carry a path prefix, the same one that the index component hands to its source of entries there.
 */
import { NgModule, provideAppInitializer } from '@angular/core';
import { CORE_SITE_SCHEMAS } from '@/core/classes/database/schema';
import { conditionalRoutes } from '@/core/classes/routes';
import { CoreContentLinksDelegate } from '@/core/features/contentlinks/services/contentlinks-delegate';
import { lazyPrefetchHandler } from '@/core/features/course/classes/lazy-prefetch-handler';
import { CoreCourseContentsRoutingModule, routeAboveContents } from '@/core/features/course/course-routing.module';
import { CoreCourseHelper } from '@/core/features/course/services/course-helper';
import { CoreCourseModuleDelegate } from '@/core/features/course/services/course-module-delegate';
import { CoreCourseModulePrefetchDelegate } from '@/core/features/course/services/course-module-prefetch-delegate';
import { CoreMainMenuTabRoutingModule } from '@/core/features/mainmenu/mainmenu-routing.module';
import { CoreTagAreaDelegate } from '@/core/features/tag/services/tag-area-delegate';
import { CoreCronDelegate } from '@/core/services/cron-delegate';
import { CoreScreen } from '@/core/services/screen';
import { ADDON_MOD_GLOSSARY_COMPONENT, ADDON_MOD_GLOSSARY_PAGE_NAME, ADDON_MOD_GLOSSARY_PREFETCH } from './constants';
import { ADDON_MOD_GLOSSARY_OFFLINE_SCHEMA, ADDON_MOD_GLOSSARY_SCHEMA } from './services/database';
import { AddonModGlossaryEditLinkHandler } from './services/handlers/edit-link';
import { AddonModGlossaryEntryLinkHandler } from './services/handlers/entry-link';
import { AddonModGlossaryIndexLinkHandler } from './services/handlers/index-link';
import { AddonModGlossaryListLinkHandler } from './services/handlers/list-link';
import { AddonModGlossaryModuleHandler } from './services/handlers/module';
import { AddonModGlossarySyncCronHandler } from './services/handlers/sync-cron';
import { AddonModGlossaryTagAreaHandler } from './services/handlers/tag-area';

const loadEntry = async () => (await import('./entry-lazy.module')).AddonModGlossaryEntryLazyModule;
const loadForm = async () => (await import('./edit-lazy.module')).AddonModGlossaryEditLazyModule;

/** For a glossary that stands among the contents of a course. */
const data = { glossaryPathPrefix: `${ADDON_MOD_GLOSSARY_PAGE_NAME}/` };
/**
 * Has no course or module id, so a page opened by this path outside a course has just the slug to
 * find its entry.
 */
const ENTRY_PATH = `${ADDON_MOD_GLOSSARY_PAGE_NAME}/entry/:entrySlug`;

/**
 * Among the contents of a course, the form is routed above them on any screen. An entry is routed
 * above them on a phone, but as a child of the contents on a tablet, so the two conditions have to
 * stay opposites. In the routes above the contents, "entry/new" comes before the entry path, which
 * would otherwise take "new" for a slug.
 */
@NgModule({
  imports: [
    CoreMainMenuTabRoutingModule.forChild([
      { path: `${ENTRY_PATH}/edit`, loadChildren: loadForm },
      { path: ENTRY_PATH, loadChildren: loadEntry },
      {
        path: ADDON_MOD_GLOSSARY_PAGE_NAME,
        // Has to follow the entry path: inside this module, ":courseId/:cmId" would also match
        // "entry/12" and take "entry" for the course.
        loadChildren: async () => (await import('./glossary-lazy.module')).AddonModGlossaryLazyModule,
      },
      routeAboveContents([
        { path: `${ADDON_MOD_GLOSSARY_PAGE_NAME}/entry/new`, loadChildren: loadForm, data },
        { path: `${ENTRY_PATH}/edit`, loadChildren: loadForm, data },
        ...conditionalRoutes([{ path: ENTRY_PATH, loadChildren: loadEntry, data }], () => CoreScreen.isMobile),
      ]),
    ]),
    CoreCourseContentsRoutingModule.forChild({
      children: conditionalRoutes([{ path: ENTRY_PATH, loadChildren: loadEntry, data }], () => CoreScreen.isTablet),
    }),
  ],
  providers: [
    {
      provide: CORE_SITE_SCHEMAS,
      useValue: [ADDON_MOD_GLOSSARY_SCHEMA, ADDON_MOD_GLOSSARY_OFFLINE_SCHEMA],
      multi: true,
    },
    provideAppInitializer(() => {
      CoreCourseModuleDelegate.registerHandler(AddonModGlossaryModuleHandler);
      // The settings are at hand at once, while the handler is imported when the function is
      // called.
      CoreCourseModulePrefetchDelegate.registerHandler(
        lazyPrefetchHandler(
          ADDON_MOD_GLOSSARY_PREFETCH,
          async () => (await import('./services/handlers/prefetch')).AddonModGlossaryPrefetchHandler,
        ),
      );
      CoreCronDelegate.register(AddonModGlossarySyncCronHandler);
      // The arrow function passes on the handler alone, without the index and the array that
      // forEach adds, and calls the method on its delegate.
      [
        AddonModGlossaryIndexLinkHandler,
        AddonModGlossaryListLinkHandler,
        AddonModGlossaryEditLinkHandler,
        AddonModGlossaryEntryLinkHandler,
      ].forEach((handler) => CoreContentLinksDelegate.registerHandler(handler));
      CoreTagAreaDelegate.registerHandler(AddonModGlossaryTagAreaHandler);
      // Uses the same component name as the index component and the prefetch settings, so the
      // three have to change together.
      CoreCourseHelper.registerModuleReminderClick(ADDON_MOD_GLOSSARY_COMPONENT);
    }),
  ],
})
export class AddonModGlossaryModule {}
