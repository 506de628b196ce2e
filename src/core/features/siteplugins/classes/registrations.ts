import type { CoreDelegate, CoreDelegateHandler } from '@/core/classes/delegate';
import { CoreBlockDelegate } from '@/core/features/block/services/block-delegate';
import { CoreCourseFormatDelegate } from '@/core/features/course/services/course-format-delegate';
import { CoreCourseOptionsDelegate } from '@/core/features/course/services/course-options-delegate';
import { CoreMainMenuHomeDelegate } from '@/core/features/mainmenu/services/home-delegate';
import { CoreMainMenuDelegate } from '@/core/features/mainmenu/services/mainmenu-delegate';
import { CoreSettingsDelegate } from '@/core/features/settings/services/settings-delegate';
import { CoreUserDelegate } from '@/core/features/user/services/user-delegate';
import { CoreLogger } from '@/core/singletons/logger';
import type { CoreSitePluginsHelperProvider } from '../services/siteplugins-helper';
import type { CoreSitePluginsContent, CoreSitePluginsHandlerData, CoreSitePluginsPlugin } from '../types';
import { type CoreSitePluginsDeclaration, getTypeName } from './declaration';
import { CoreSitePluginsBlockHandler } from './handlers/block-handler';
import { CoreSitePluginsCourseFormatHandler } from './handlers/course-format-handler';
import { CoreSitePluginsCourseOptionHandler } from './handlers/course-option-handler';
import type { CoreSitePluginsCourseRestrictedHandler } from './handlers/course-restricted-handler';
import { CoreSitePluginsMainMenuHandler } from './handlers/main-menu-handler';
import { CoreSitePluginsMainMenuHomeHandler } from './handlers/main-menu-home-handler';
import { CoreSitePluginsMessageOutputHandler } from './handlers/message-output-handler';
import { CoreSitePluginsSettingsHandler } from './handlers/settings-handler';
import { CoreSitePluginsUserProfileHandler } from './handlers/user-profile-handler';
import { registerModuleHandler } from './module-registration';
import { CoreSitePluginsScriptedRegistrations } from './scripted-registrations';

/** Registers a handler; false when the plugin has left out what it takes. */
type Registration = (declaration: CoreSitePluginsDeclaration) => boolean | Promise<boolean>;

/** A handler class of those that show a title and open a page. */
type TitledHandler<Handler> = new (
  name: string,
  title: string,
  plugin: CoreSitePluginsPlugin,
  schema: CoreSitePluginsHandlerData,
  initResult: CoreSitePluginsContent | null,
) => Handler;

/** Knows, for each part of the app that plugins can add to, which class makes their declaration work there. */
export class CoreSitePluginsRegistrations {
  private readonly logger = CoreLogger.getInstance('CoreSitePluginsHelperProvider');
  private readonly scripted: CoreSitePluginsScriptedRegistrations;

  /** By the names of delegates that plugins write. */
  private readonly registrations = new Map<string, Registration>([
    [
      'CoreMainMenuDelegate',
      (declaration) =>
        this.registerTitled(declaration, 'main menu', CoreMainMenuDelegate, CoreSitePluginsMainMenuHandler),
    ],
    [
      'CoreMainMenuHomeDelegate',
      (declaration) =>
        this.registerTitled(
          declaration,
          'main menu home',
          CoreMainMenuHomeDelegate,
          CoreSitePluginsMainMenuHomeHandler,
        ),
    ],
    [
      'CoreSettingsDelegate',
      (declaration) =>
        this.registerTitled(declaration, 'settings', CoreSettingsDelegate, CoreSitePluginsSettingsHandler),
    ],
    [
      'CoreUserDelegate',
      (declaration) =>
        this.registerTitled(declaration, 'user profile', CoreUserDelegate, CoreSitePluginsUserProfileHandler),
    ],
    [
      'CoreCourseOptionsDelegate',
      (declaration) =>
        this.registerTitled(
          declaration,
          'course option',
          CoreCourseOptionsDelegate,
          CoreSitePluginsCourseOptionHandler,
        ),
    ],
    ['AddonMessageOutputDelegate', (declaration) => this.registerMessageOutputHandler(declaration)],
    ['CoreCourseModuleDelegate', (declaration) => this.registerModuleHandler(declaration)],
    ['CoreCourseFormatDelegate', (declaration) => this.registerCourseFormatHandler(declaration)],
    ['CoreBlockDelegate', (declaration) => this.registerBlockHandler(declaration)],
    ['CoreUserProfileFieldDelegate', (declaration) => this.scripted.registerUserProfileFieldHandler(declaration)],
    ['CoreQuestionDelegate', (declaration) => this.scripted.registerQuestionHandler(declaration)],
    ['CoreQuestionBehaviourDelegate', (declaration) => this.scripted.registerQuestionBehaviourHandler(declaration)],
    ['AddonModQuizAccessRuleDelegate', (declaration) => this.scripted.registerQuizAccessRuleHandler(declaration)],
    ['AddonModAssignFeedbackDelegate', (declaration) => this.scripted.registerAssignFeedbackHandler(declaration)],
    ['AddonModAssignSubmissionDelegate', (declaration) => this.scripted.registerAssignSubmissionHandler(declaration)],
    [
      'AddonWorkshopAssessmentStrategyDelegate',
      (declaration) => this.scripted.registerWorkshopAssessmentStrategyHandler(declaration),
    ],
    ['CoreEnrolDelegate', (declaration) => this.scripted.registerEnrolHandler(declaration)],
  ]);

  constructor(private readonly helper: CoreSitePluginsHelperProvider) {
    this.scripted = new CoreSitePluginsScriptedRegistrations(helper);
  }

  /** Makes a declaration work. Answers whether it does. */
  async register(declaration: CoreSitePluginsDeclaration): Promise<boolean> {
    const { plugin, handlerSchema } = declaration;
    const registration = this.registrations.get(handlerSchema.delegate ?? '');
    if (!registration) this.logger.warn(`${plugin.component} adds to "${handlerSchema.delegate}", which nobody knows`);
    return (await registration?.(declaration)) ?? false;
  }

  /** What has a title and opens a page of the plugin. */
  private registerTitled<Handler extends CoreDelegateHandler>(
    declaration: CoreSitePluginsDeclaration,
    place: string,
    delegate: Pick<CoreDelegate<Handler>, 'registerHandler'>,
    handlerClass: TitledHandler<Handler>,
  ): boolean {
    if (!this.hasDisplayData(declaration)) return false;
    const { uniqueName, plugin, handlerSchema, initResult } = declaration;
    this.logger.debug(`Register site plugin in ${place} delegate:`, plugin, handlerSchema, initResult);
    const handler = new handlerClass(uniqueName, this.getTitle(declaration), plugin, handlerSchema, initResult);
    delegate.registerHandler(handler);

    if (initResult?.restrict?.courses && 'setInitResult' in handler) {
      this.helper.addCourseRestrictHandler(uniqueName, {
        plugin,
        handlerSchema,
        handler: handler as unknown as CoreSitePluginsCourseRestrictedHandler,
      });
    }
    return true;
  }

  private async registerMessageOutputHandler(declaration: CoreSitePluginsDeclaration): Promise<boolean> {
    if (!this.hasDisplayData(declaration)) return false;
    const { uniqueName, plugin, handlerSchema, initResult } = declaration;
    const processorName = getTypeName(declaration, 'message_');
    this.logger.debug('Register site plugin in message output delegate:', plugin, handlerSchema, initResult);
    const { AddonMessageOutputDelegate } = await import('@/addons/messageoutput/services/messageoutput-delegate');
    AddonMessageOutputDelegate.registerHandler(
      new CoreSitePluginsMessageOutputHandler(
        uniqueName,
        processorName,
        this.getTitle(declaration),
        plugin,
        handlerSchema,
        initResult,
      ),
    );
    return true;
  }

  private registerModuleHandler(declaration: CoreSitePluginsDeclaration): boolean {
    if (!this.hasDisplayData(declaration)) return false;
    this.logger.debug(
      'Register site plugin in module delegate:',
      declaration.plugin,
      declaration.handlerSchema,
      declaration.initResult,
    );
    const textPrefix = this.helper.getPrefixForStrings(declaration.plugin.addon);
    registerModuleHandler(declaration, getTypeName(declaration, 'mod_'), textPrefix);
    return true;
  }

  private registerCourseFormatHandler(declaration: CoreSitePluginsDeclaration): boolean {
    const { uniqueName, plugin, handlerSchema } = declaration;
    this.logger.debug('Register site plugin in course format delegate:', plugin, handlerSchema);
    CoreCourseFormatDelegate.registerHandler(
      new CoreSitePluginsCourseFormatHandler(uniqueName, getTypeName(declaration, 'format_'), handlerSchema),
    );
    return true;
  }

  private registerBlockHandler(declaration: CoreSitePluginsDeclaration): boolean {
    const { uniqueName, plugin, handlerSchema, initResult } = declaration;
    // an empty title is intended, so only a missing one is replaced
    const title = this.helper.getPrefixedString(plugin.addon, handlerSchema.displaydata?.title ?? 'pluginname');
    CoreBlockDelegate.registerHandler(
      new CoreSitePluginsBlockHandler(uniqueName, title, getTypeName(declaration, 'block_'), handlerSchema, initResult),
    );
    return true;
  }

  private hasDisplayData({ plugin, handlerSchema }: CoreSitePluginsDeclaration): boolean {
    if (!handlerSchema.displaydata)
      this.logger.warn("Ignore site plugin because it doesn't provide displaydata", plugin, handlerSchema);
    return !!handlerSchema.displaydata;
  }

  private getTitle({ plugin, handlerSchema }: CoreSitePluginsDeclaration): string {
    return this.helper.getPrefixedString(plugin.addon, handlerSchema.displaydata?.title || 'pluginname');
  }
}
