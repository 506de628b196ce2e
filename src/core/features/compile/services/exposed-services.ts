/*
 * Fills an object with services, classes and libraries under string names, so that a script can
 * reach them as its own members. The lists at the top hold only classes and tokens; they are put
 * together while the module loads, and no service is asked for until `exposeServices` is called.
 * That call goes in three steps: it resolves each token through the injector of the singletons,
 * then assigns the values that need no resolving, then adds the error classes. Each step writes to
 * the same target, so a later step replaces what an earlier one has stored under an equal name.
 */
import { HttpClient } from '@angular/common/http';
import type { ProviderToken, Type } from '@angular/core';
import { FormBuilder, Validators } from '@angular/forms';
import { DomSanitizer } from '@angular/platform-browser';
import { TranslateService } from '@ngx-translate/core';
import moment from 'moment-timezone';
import { Md5 } from 'ts-md5';
import { ADDON_MOD_ASSIGN_SERVICES } from '@/addons/mod/assign/services';
import { ADDON_MOD_BBB_SERVICES } from '@/addons/mod/bigbluebuttonbn/services';
import { ADDON_MOD_BOOK_SERVICES } from '@/addons/mod/book/services';
import { ADDON_MOD_CHAT_SERVICES } from '@/addons/mod/chat/services';
import { ADDON_MOD_CHOICE_SERVICES } from '@/addons/mod/choice/services';
import { ADDON_MOD_DATA_SERVICES } from '@/addons/mod/data/services';
import { ADDON_MOD_FEEDBACK_SERVICES } from '@/addons/mod/feedback/services';
import { ADDON_MOD_FOLDER_SERVICES } from '@/addons/mod/folder/services';
import { ADDON_MOD_FORUM_SERVICES } from '@/addons/mod/forum/services';
import { ADDON_MOD_GLOSSARY_SERVICES } from '@/addons/mod/glossary/services';
import { ADDON_MOD_H5PACTIVITY_SERVICES } from '@/addons/mod/h5pactivity/services';
import { ADDON_MOD_IMSCP_SERVICES } from '@/addons/mod/imscp/services';
import { ADDON_MOD_LABEL_SERVICES } from '@/addons/mod/label/services';
import { ADDON_MOD_LESSON_SERVICES } from '@/addons/mod/lesson/services';
import { ADDON_MOD_LTI_SERVICES } from '@/addons/mod/lti/services';
import { ADDON_MOD_PAGE_SERVICES } from '@/addons/mod/page/services';
import { ADDON_MOD_QUIZ_SERVICES } from '@/addons/mod/quiz/services';
import { ADDON_MOD_RESOURCE_SERVICES } from '@/addons/mod/resource/services';
import { ADDON_MOD_SCORM_SERVICES } from '@/addons/mod/scorm/services';
import { ADDON_MOD_SURVEY_SERVICES } from '@/addons/mod/survey/services';
import { ADDON_MOD_URL_SERVICES } from '@/addons/mod/url/services';
import { ADDON_MOD_WIKI_SERVICES } from '@/addons/mod/wiki/services';
import { ADDON_MOD_WORKSHOP_SERVICES } from '@/addons/mod/workshop/services';
import { ADDON_BADGES_SERVICES } from '@/addons/badges/services';
import { ADDON_BLOG_SERVICES } from '@/addons/blog/services';
import { ADDON_CALENDAR_SERVICES } from '@/addons/calendar/services';
import { ADDON_COMPETENCY_SERVICES } from '@/addons/competency/services';
import { ADDON_COURSECOMPLETION_SERVICES } from '@/addons/coursecompletion/services';
import { ADDON_MESSAGEOUTPUT_SERVICES } from '@/addons/messageoutput/services';
import { ADDON_MESSAGES_SERVICES } from '@/addons/messages/services';
import { ADDON_NOTES_SERVICES } from '@/addons/notes/services';
import { ADDON_NOTIFICATIONS_SERVICES } from '@/addons/notifications/services';
import { ADDON_PRIVATEFILES_SERVICES } from '@/addons/privatefiles/services';
import { ADDON_QBEHAVIOUR_SERVICES } from '@/addons/qbehaviour/services';
import { ADDON_QTYPE_SERVICES } from '@/addons/qtype/services';
import { ADDON_REPORT_SERVICES } from '@/addons/report/services';
import { CoreCache } from '@/core/classes/cache';
import { CoreDelegate } from '@/core/classes/delegate';
import { CoreErrorClasses } from '@/core/classes/errors/errors';
import { CorePromisedValue } from '@/core/classes/promised-value';
import { CoreSyncBaseProvider } from '@/core/classes/sync-base';
import { CoreConstants } from '@/core/constants';
import { CoreAutoLogoutService } from '@/core/features/autologout/services/autologout';
import { CORE_BLOCK_SERVICES } from '@/core/features/block/services';
import { CoreContentLinksHandlerBase } from '@/core/features/contentlinks/classes/base-handler';
import { CoreContentLinksModuleGradeHandler } from '@/core/features/contentlinks/classes/module-grade-handler';
import { CoreContentLinksModuleIndexHandler } from '@/core/features/contentlinks/classes/module-index-handler';
import { CORE_COMMENTS_SERVICES } from '@/core/features/comments/services';
import { CORE_CONTENTLINKS_SERVICES } from '@/core/features/contentlinks/services';
import { CoreCourseActivityPrefetchHandlerBase } from '@/core/features/course/classes/activity-prefetch-handler';
import { CoreCourseResourcePrefetchHandlerBase } from '@/core/features/course/classes/resource-prefetch-handler';
import { CoreCourseUnsupportedModuleComponent } from '@/core/features/course/components/components.module';
import { CORE_COURSE_SERVICES } from '@/core/features/course/services';
import { CoreCourseFormatSingleActivityComponent } from '@/core/features/course/format/singleactivity/singleactivity-component';
import { CORE_COURSES_SERVICES } from '@/core/features/courses/services';
import { CORE_EDITOR_SERVICES } from '@/core/features/editor/services';
import { CORE_ENROL_SERVICES } from '@/core/features/enrol/services';
import { CORE_FILEUPLOADER_SERVICES } from '@/core/features/fileuploader/services';
import { CORE_FILTER_SERVICES } from '@/core/features/filter/services';
import { CORE_GRADES_SERVICES } from '@/core/features/grades/services';
import { CORE_H5P_SERVICES } from '@/core/features/h5p/services';
import { CORE_QUESTION_SERVICES } from '@/core/features/question/services';
import { CORE_RATING_SERVICES } from '@/core/features/rating/services';
import { CORE_REPORTBUILDER_SERVICES } from '@/core/features/reportbuilder/services';
import { CORE_SHAREDFILES_SERVICES } from '@/core/features/sharedfiles/services';
import { CORE_XAPI_SERVICES } from '@/core/features/xapi/services';
import { CORE_LOGIN_SERVICES } from '@/core/features/login/services';
import { CORE_MAINMENU_SERVICES } from '@/core/features/mainmenu/services';
import { CoreNativeService } from '@/core/features/native/services/native';
import { CORE_PUSHNOTIFICATIONS_SERVICES } from '@/core/features/pushnotifications/services';
import { CORE_SEARCH_SERVICES } from '@/core/features/search/services';
import { CORE_SETTINGS_SERVICES } from '@/core/features/settings/services';
import { CORE_SITEHOME_SERVICES } from '@/core/features/sitehome/services';
import {
  CoreSitePluginsAssignFeedbackComponent,
  CoreSitePluginsAssignSubmissionComponent,
  CoreSitePluginsBlockComponent,
  CoreSitePluginsCourseFormatComponent,
  CoreSitePluginsModuleIndexComponent,
  CoreSitePluginsQuestionBehaviourComponent,
  CoreSitePluginsQuestionComponent,
  CoreSitePluginsQuizAccessRuleComponent,
  CoreSitePluginsUserProfileFieldComponent,
} from '@/core/features/siteplugins/components/components.module';
import { CoreSitePluginsProvider } from '@/core/features/siteplugins/services/siteplugins';
import { CORE_STYLES_SERVICES } from '@/core/features/styles/services';
import { CORE_TAG_SERVICES } from '@/core/features/tag/services';
import { CORE_USER_SERVICES } from '@/core/features/user/services';
import {
  ActionSheetController,
  AlertController,
  LoadingController,
  ModalController,
  PopoverController,
  ToastController,
} from '@/core/ionic';
import { CoreAppProvider } from '@/core/services/app';
import { CoreConfigProvider } from '@/core/services/config';
import { CoreCronDelegateService } from '@/core/services/cron-delegate';
import { CoreCustomURLSchemesHandleError, CoreCustomURLSchemesProvider } from '@/core/services/custom-url-schemes';
import { CoreDbProvider } from '@/core/services/db';
import { CoreDomUtilsProvider } from '@/core/services/dom-utils';
import { CoreFileProvider } from '@/core/services/file';
import { CoreFileHelperProvider } from '@/core/services/file-helper';
import { CoreFileSessionProvider } from '@/core/services/file-session';
import { CoreFilepoolProvider } from '@/core/services/filepool';
import { CoreGeolocationError, CoreGeolocationErrorReason, CoreGeolocationProvider } from '@/core/services/geolocation';
import { CoreGroupsProvider } from '@/core/services/groups';
import { CoreIframeUtilsProvider } from '@/core/services/iframe-utils';
import { CoreLangProvider } from '@/core/services/lang';
import { CoreLocalNotificationsProvider } from '@/core/services/local-notifications';
import { CoreMimetypeUtilsProvider } from '@/core/services/mimetype-utils';
import { CoreNavigatorService } from '@/core/services/navigator';
import { CoreNetwork } from '@/core/services/network';
import { CorePlatform } from '@/core/services/platform';
import { CorePluginFileDelegateService } from '@/core/services/plugin-file-delegate';
import { CoreScreenService } from '@/core/services/screen';
import { CoreSitesProvider } from '@/core/services/sites';
import { CoreSyncProvider } from '@/core/services/sync';
import { CoreTextUtilsProvider } from '@/core/services/text-utils';
import { CoreTimeUtilsProvider } from '@/core/services/time-utils';
import { CoreUpdateManagerProvider } from '@/core/services/update-manager';
import { CoreUrlUtilsProvider } from '@/core/services/url-utils';
import { CoreUtilsProvider } from '@/core/services/utils';
import { CoreWSProvider } from '@/core/services/ws';
import { getSingletonsInjector } from '@/core/singletons';
import { CoreArray } from '@/core/singletons/array';
import { CoreComponentsRegistry } from '@/core/singletons/components-registry';
import { CoreDirectivesRegistry } from '@/core/singletons/directives-registry';
import { CoreDom } from '@/core/singletons/dom';
import { CoreEventsProvider } from '@/core/singletons/events';
import { CoreForms } from '@/core/singletons/forms';
import { CoreLogger, CoreLoggerProvider } from '@/core/singletons/logger';
import { CoreText } from '@/core/singletons/text';
import { CoreTime } from '@/core/singletons/time';
import { CoreUrl } from '@/core/singletons/url';
import { CoreWindow } from '@/core/singletons/window';
import { CoreCompileProvider } from './compile';

// What the scripts of site plugins reach by name. Sites rely on these names and on their order: of two equal ones the
// later counts. Load this file with `import()`, as it needs the features' modules to be complete.

/** The services of the core itself. */
export const CORE_SERVICES: Type<unknown>[] = [
  CoreAppProvider,
  CoreConfigProvider,
  CoreCronDelegateService,
  CoreCustomURLSchemesProvider,
  CoreDbProvider,
  CoreDomUtilsProvider,
  CoreFileHelperProvider,
  CoreFilepoolProvider,
  CoreFileProvider,
  CoreFileSessionProvider,
  CoreGeolocationProvider,
  CoreGroupsProvider,
  CoreIframeUtilsProvider,
  CoreLangProvider,
  CoreLocalNotificationsProvider,
  CoreMimetypeUtilsProvider,
  CoreNavigatorService,
  CorePluginFileDelegateService,
  CoreScreenService,
  CoreSitesProvider,
  CoreSyncProvider,
  CoreTextUtilsProvider,
  CoreTimeUtilsProvider,
  CoreUpdateManagerProvider,
  CoreUrlUtilsProvider,
  CoreUtilsProvider,
  CoreWSProvider,
];

/** The services of features. */
const FEATURE_SERVICES: Type<unknown>[] = [
  CoreAutoLogoutService,
  ...CORE_BLOCK_SERVICES,
  ...CORE_COMMENTS_SERVICES,
  ...CORE_CONTENTLINKS_SERVICES,
  ...CORE_COURSE_SERVICES,
  ...CORE_COURSES_SERVICES,
  ...CORE_EDITOR_SERVICES,
  ...CORE_ENROL_SERVICES,
  ...CORE_FILEUPLOADER_SERVICES,
  ...CORE_FILTER_SERVICES,
  ...CORE_GRADES_SERVICES,
  ...CORE_MAINMENU_SERVICES,
  ...CORE_LOGIN_SERVICES,
  ...CORE_PUSHNOTIFICATIONS_SERVICES,
  ...CORE_SEARCH_SERVICES,
  ...CORE_SETTINGS_SERVICES,
  ...CORE_SITEHOME_SERVICES,
  CoreSitePluginsProvider,
  ...CORE_TAG_SERVICES,
  ...CORE_STYLES_SERVICES,
  ...CORE_USER_SERVICES,
  CoreNativeService,
  ...CORE_H5P_SERVICES,
  ...CORE_QUESTION_SERVICES,
  ...CORE_RATING_SERVICES,
  ...CORE_REPORTBUILDER_SERVICES,
  ...CORE_SHAREDFILES_SERVICES,
  ...CORE_XAPI_SERVICES,
];

/** The services of Angular and Ionic. */
const OTHER_SERVICES: Record<string, ProviderToken<unknown>> = {
  TranslateService,
  HttpClient,
  DomSanitizer,
  ActionSheetController,
  AlertController,
  LoadingController,
  ModalController,
  PopoverController,
  ToastController,
  FormBuilder,
};

/** The services of add-ons. They come after those that a caller adds. */
const ADDON_SERVICES: Type<unknown>[] = [
  ...ADDON_MOD_ASSIGN_SERVICES,
  ...ADDON_MOD_BBB_SERVICES,
  ...ADDON_MOD_BOOK_SERVICES,
  ...ADDON_MOD_CHAT_SERVICES,
  ...ADDON_MOD_CHOICE_SERVICES,
  ...ADDON_MOD_DATA_SERVICES,
  ...ADDON_MOD_FEEDBACK_SERVICES,
  ...ADDON_MOD_FOLDER_SERVICES,
  ...ADDON_MOD_FORUM_SERVICES,
  ...ADDON_MOD_GLOSSARY_SERVICES,
  ...ADDON_MOD_H5PACTIVITY_SERVICES,
  ...ADDON_MOD_IMSCP_SERVICES,
  ...ADDON_MOD_LABEL_SERVICES,
  ...ADDON_MOD_LESSON_SERVICES,
  ...ADDON_MOD_LTI_SERVICES,
  ...ADDON_MOD_PAGE_SERVICES,
  ...ADDON_MOD_QUIZ_SERVICES,
  ...ADDON_MOD_RESOURCE_SERVICES,
  ...ADDON_MOD_SCORM_SERVICES,
  ...ADDON_MOD_SURVEY_SERVICES,
  ...ADDON_MOD_URL_SERVICES,
  ...ADDON_MOD_WIKI_SERVICES,
  ...ADDON_BADGES_SERVICES,
  ...ADDON_BLOG_SERVICES,
  ...ADDON_CALENDAR_SERVICES,
  ...ADDON_COMPETENCY_SERVICES,
  ...ADDON_COURSECOMPLETION_SERVICES,
  ...ADDON_MESSAGEOUTPUT_SERVICES,
  ...ADDON_MESSAGES_SERVICES,
  ...ADDON_NOTES_SERVICES,
  ...ADDON_NOTIFICATIONS_SERVICES,
  ...ADDON_PRIVATEFILES_SERVICES,
  ...ADDON_QBEHAVIOUR_SERVICES,
  ...ADDON_QTYPE_SERVICES,
  ...ADDON_REPORT_SERVICES,
];

/** Classes, helpers and libraries: what is no service. */
const OTHER_VALUES = {
  Validators,
  CoreConstants,
  CoreConfigConstants: CoreConstants.CONFIG,
  CoreEventsProvider,
  CoreLoggerProvider,
  moment,
  Md5,
  CoreSyncBaseProvider,
  CoreArray,
  CoreComponentsRegistry,
  CoreDirectivesRegistry,
  CoreDom,
  CoreForms,
  CoreText,
  CoreTime,
  CoreUrl,
  CoreWindow,
  CoreCache,
  CoreDelegate,
  CorePromisedValue,
  CoreContentLinksHandlerBase,
  CoreContentLinksModuleGradeHandler,
  CoreContentLinksModuleIndexHandler,
  CoreCourseActivityPrefetchHandlerBase,
  CoreCourseResourcePrefetchHandlerBase,
  CoreCourseUnsupportedModuleComponent,
  CoreCourseFormatSingleActivityComponent,
  CoreSitePluginsModuleIndexComponent,
  CoreSitePluginsBlockComponent,
  CoreSitePluginsCourseFormatComponent,
  CoreSitePluginsQuestionComponent,
  CoreSitePluginsQuestionBehaviourComponent,
  CoreSitePluginsUserProfileFieldComponent,
  CoreSitePluginsQuizAccessRuleComponent,
  CoreSitePluginsAssignFeedbackComponent,
  CoreSitePluginsAssignSubmissionComponent,
  CoreGeolocationError,
  CoreGeolocationErrorReason,
};

/** The services that callers add themselves. */
export const LAZY_SERVICES: Type<unknown>[] = ADDON_MOD_WORKSHOP_SERVICES;

/** Puts all of it into an object, for a script that runs with this object as its own. */
export function exposeServices(target: Record<string, unknown>, extraServices: readonly Type<unknown>[] = []): void {
  // Asked for at each call and not when the module loads, so the injector has to be available by
  // the time a caller gets here, but not before. The same injector also goes into the target
  // further down, under the name `injector`, which lets a script resolve tokens that have no name
  // of their own in these lists.
  const injector = getSingletonsInjector();
  // Messages from here appear under the name of the compile provider, so look for that name in the
  // log when a script misses a service.
  const logger = CoreLogger.getInstance('CoreCompileProvider');
  // A list of pairs and not an object, so that equal names stay separate entries and the order of
  // writing is plain: core, features, Angular and Ionic, the caller's extras, add-ons. If an extra
  // service and an add-on's service share a name, both are resolved and the add-on's stays in the
  // target. Classes go through `withNames`, which takes the name from the class at runtime,
  // whereas `OTHER_SERVICES` has its names written out as keys. `LAZY_SERVICES` is not read here:
  // its services get in only when the caller passes them as `extraServices`.
  const services: [name: string, service: ProviderToken<unknown>][] = [
    ...withNames([...CORE_SERVICES, ...FEATURE_SERVICES]),
    ...Object.entries(OTHER_SERVICES),
    ...withNames([...extraServices, ...ADDON_SERVICES]),
  ];
  // Runs through the pairs one after the other, without waiting for anything, so the target is
  // complete when the function returns. Angular creates a service when it is first asked for, so
  // this loop also creates those services that nothing has used yet, and their constructors run
  // here. Moving an entry within the lists can therefore change the order in which services are
  // created, besides deciding which of two equal names wins.
  for (const [name, service] of services) {
    // The `try` is inside the loop, so one service that can't be created costs only its own name
    // and the rest still follow. Around the whole loop, the first failure would leave out
    // everything after it. An entry that fails doesn't touch the target: if an earlier entry has
    // the same name, its service stays there.
    try {
      // Without a fallback value, `get` throws when the injector has no provider for the token,
      // and a constructor that throws ends up in the same `catch`. On success the target holds the
      // very instance that the injector gives to others, so what a script changes on it is seen by
      // all who share this injector.
      target[name] = injector.get(service);
    } catch (error) {
      // The failure ends here and the caller isn't told, which makes this message its only trace.
      // The name is logged along with the error because the error may come from a dependency
      // deeper down and then wouldn't tell which entry was being resolved. A script that reads the
      // name finds `undefined`, unless the target already had a value under it.
      logger.error('Error injecting provider', name, error); // a script may well do without it
    }
  }

  // Comes after the loop, so these values win over services of the same name. The object is built
  // completely before anything is assigned. `CoreCompileProvider` is resolved outside the `try`
  // above, so if that fails, the error reaches the caller and none of these values is set, though
  // the services from the loop already are. Within the object, later keys win too: the spread
  // values could replace the first two, and the network and platform entries could replace the
  // spread ones. `Network` and `CoreNetwork` are two names for one object, as are `Platform` and
  // `CorePlatform`.
  Object.assign(target, {
    CoreCompileProvider: injector.get(CoreCompileProvider),
    injector,
    ...OTHER_VALUES,
    Network: CoreNetwork,
    CoreNetwork,
    Platform: CorePlatform,
    CorePlatform,
  });
  // The classes themselves are exposed and not instances, so a script can both throw such errors
  // and test for them with `instanceof`. Their keys come from the class names at runtime, unlike
  // the keys of `OTHER_VALUES`, which are fixed in the source. A build that renames classes would
  // thus change the names that scripts see here, just as it would for the services that go through
  // `withNames`. As the last step, this replaces anything stored before under an equal name.
  for (const errorClass of [...CoreErrorClasses, CoreCustomURLSchemesHandleError]) target[errorClass.name] = errorClass;
}

/** Delegates are known by the names of their singletons. */
function withNames(services: Type<unknown>[]): [name: string, service: Type<unknown>][] {
  // The filter has to come first, as the mapping reads `service.name`: an entry that is
  // `undefined` fails the `typeof` test before its name is read, and a class without a name is
  // dropped because it would have no key. Only the ending "DelegateService" is shortened:
  // `CoreCronDelegateService` becomes "CoreCronDelegate", while `CoreNavigatorService` and
  // `CoreSitesProvider` keep their names. The class in the pair stays as it is, since the injector
  // needs it as the token. Order and duplicates are kept, which the caller relies on to let the
  // later one win.
  return services
    .filter((service) => typeof service === 'function' && service.name)
    .map((service) => [service.name.replace(/DelegateService$/, 'Delegate'), service]);
}
