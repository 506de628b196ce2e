import type { CoreDelegate, CoreDelegateHandler } from '@/core/classes/delegate';
import { CoreEnrolAction } from '@/core/features/enrol/constants';
import { CoreEnrolDelegate } from '@/core/features/enrol/services/enrol-delegate';
import { CoreUserProfileFieldDelegate } from '@/core/features/user/services/user-profile-field-delegate';
import { CoreLogger } from '@/core/singletons/logger';
import { CoreObject } from '@/core/singletons/object';
import type { CoreSitePluginsHelperProvider } from '../services/siteplugins-helper';
import type { CoreSitePluginsContent, CoreSitePluginsScriptResult } from '../types';
import { type CoreSitePluginsDeclaration, getTypeName } from './declaration';
import { CoreSitePluginsAssignFeedbackHandler } from './handlers/assign-feedback-handler';
import { CoreSitePluginsAssignSubmissionHandler } from './handlers/assign-submission-handler';
import { CoreSitePluginsEnrolHandler } from './handlers/enrol-handler';
import { CoreSitePluginsQuestionBehaviourHandler } from './handlers/question-behaviour-handler';
import { CoreSitePluginsQuestionHandler } from './handlers/question-handler';
import { CoreSitePluginsQuizAccessRuleHandler } from './handlers/quiz-access-rule-handler';
import { CoreSitePluginsUserProfileFieldHandler } from './handlers/user-profile-field-handler';
import { CoreSitePluginsWorkshopAssessmentStrategyHandler } from './handlers/workshop-assessment-strategy-handler';

/** Handlers whose main method answers a script that does their work. It is asked once, when the user logs in. */
export class CoreSitePluginsScriptedRegistrations {
  private readonly logger = CoreLogger.getInstance('CoreSitePluginsHelperProvider');

  constructor(private readonly helper: CoreSitePluginsHelperProvider) {}

  registerUserProfileFieldHandler(declaration: CoreSitePluginsDeclaration): Promise<boolean> {
    const type = getTypeName(declaration, 'profilefield_');
    return this.registerComponentInitHandler(
      declaration,
      CoreUserProfileFieldDelegate,
      (name) => new CoreSitePluginsUserProfileFieldHandler(name, type),
    );
  }

  async registerQuestionHandler(declaration: CoreSitePluginsDeclaration): Promise<boolean> {
    const { CoreQuestionDelegate } = await import('@/core/features/question/services/question-delegate');
    return this.registerComponentInitHandler(
      declaration,
      CoreQuestionDelegate,
      (name) => new CoreSitePluginsQuestionHandler(name, getTypeName(declaration)),
    );
  }

  async registerQuestionBehaviourHandler(declaration: CoreSitePluginsDeclaration): Promise<boolean> {
    const { CoreQuestionBehaviourDelegate } = await import('@/core/features/question/services/behaviour-delegate');
    const type = getTypeName(declaration, 'qbehaviour_');
    return this.registerComponentInitHandler(
      declaration,
      CoreQuestionBehaviourDelegate,
      (name, { templates }) => new CoreSitePluginsQuestionBehaviourHandler(name, type, templates.length > 0),
    );
  }

  async registerQuizAccessRuleHandler(declaration: CoreSitePluginsDeclaration): Promise<boolean> {
    const { AddonModQuizAccessRuleDelegate } = await import('@/addons/mod/quiz/services/access-rules-delegate');
    return this.registerComponentInitHandler(
      declaration,
      AddonModQuizAccessRuleDelegate,
      (name, { templates }) =>
        new CoreSitePluginsQuizAccessRuleHandler(name, getTypeName(declaration), templates.length > 0),
    );
  }

  async registerAssignFeedbackHandler(declaration: CoreSitePluginsDeclaration): Promise<boolean> {
    const { AddonModAssignFeedbackDelegate } = await import('@/addons/mod/assign/services/feedback-delegate');
    const type = getTypeName(declaration, 'assignfeedback_');
    const prefix = this.helper.getPrefixForStrings(declaration.plugin.addon);
    return this.registerComponentInitHandler(
      declaration,
      AddonModAssignFeedbackDelegate,
      (name) => new CoreSitePluginsAssignFeedbackHandler(name, type, prefix),
    );
  }

  async registerAssignSubmissionHandler(declaration: CoreSitePluginsDeclaration): Promise<boolean> {
    const { AddonModAssignSubmissionDelegate } = await import('@/addons/mod/assign/services/submission-delegate');
    const type = getTypeName(declaration, 'assignsubmission_');
    const prefix = this.helper.getPrefixForStrings(declaration.plugin.addon);
    return this.registerComponentInitHandler(
      declaration,
      AddonModAssignSubmissionDelegate,
      (name) => new CoreSitePluginsAssignSubmissionHandler(name, type, prefix),
    );
  }

  async registerWorkshopAssessmentStrategyHandler(declaration: CoreSitePluginsDeclaration): Promise<boolean> {
    const { AddonWorkshopAssessmentStrategyDelegate } =
      await import('@/addons/mod/workshop/services/assessment-strategy-delegate');
    const strategy = getTypeName(declaration, 'workshopform_');
    return this.registerComponentInitHandler(
      declaration,
      AddonWorkshopAssessmentStrategyDelegate,
      (name) => new CoreSitePluginsWorkshopAssessmentStrategyHandler(name, strategy),
    );
  }

  /** Enrolling in the app, or looking in, takes a script that does it. */
  async registerEnrolHandler(declaration: CoreSitePluginsDeclaration): Promise<boolean> {
    const { uniqueName, plugin, handlerSchema, initResult } = declaration;
    const action = (handlerSchema.enrolmentAction ?? CoreEnrolAction.BROWSER) as CoreEnrolAction;
    const isSelf = action === CoreEnrolAction.SELF;
    const isGuest = action === CoreEnrolAction.GUEST;
    const handler = new CoreSitePluginsEnrolHandler(
      uniqueName,
      getTypeName(declaration, 'enrol_'),
      action,
      handlerSchema,
      initResult,
    );

    if (handlerSchema.method) {
      const { jsResult } = await this.helper.executeMethodAndJS(plugin, handlerSchema.method);
      const has = (name: string): boolean => typeof jsResult?.[name] === 'function';
      if (isSelf && !has('enrol')) {
        this.logger.error('"self" enrol plugins must implement an "enrol" function in the JS returned by the method.');
        return false;
      }
      if (isGuest && !(has('canAccess') && has('validateAccess'))) {
        this.logger.error(
          '"guest" enrol plugins must implement "canAccess" and "validateAccess" functions in the JS returned by the method.',
        );
        return false;
      }
      replaceOperations(handler, jsResult);
    } else if (isSelf || isGuest) {
      this.logger.error(
        '"self" or "guest" enrol plugins must implement a method to override the required JS functions.',
      );
      return false;
    }

    CoreEnrolDelegate.registerHandler(handler);
    return true;
  }

  /** @param create Makes the handler, given its name and what the main method has answered. */
  async registerComponentInitHandler<Handler extends CoreDelegateHandler>(
    { uniqueName, plugin, handlerSchema }: CoreSitePluginsDeclaration,
    delegate: Pick<CoreDelegate<Handler>, 'registerHandler'>,
    create: (uniqueName: string, result: CoreSitePluginsContent) => Handler,
  ): Promise<boolean> {
    const { method } = handlerSchema;
    if (!method) {
      this.logger.warn("Ignore site plugin because it doesn't provide method", plugin, handlerSchema);
      return false;
    }

    this.logger.debug('Register site plugin', plugin, handlerSchema);
    try {
      const result = await this.helper.executeMethodAndJS(plugin, method);
      const { templates, jsResult, otherdata } = result;
      const handler = create(uniqueName, result);
      Object.assign(handlerSchema, {
        methodTemplates: templates,
        methodJSResult: jsResult,
        methodOtherdata: otherdata,
      });
      replaceOperations(handler, jsResult);
      delegate.registerHandler(handler);
      return true;
    } catch (error) {
      // only logged, so that the plugin's other handlers are still registered
      this.logger.error('Error executing main method', plugin.component, method, error);
      return false;
    }
  }
}

/** Has functions of a script take the place of those that the handler has under the same names. */
function replaceOperations(handler: object, jsResult?: CoreSitePluginsScriptResult): void {
  if (typeof jsResult !== 'object' || jsResult === null) return;
  const operations = handler as Record<string, unknown>;
  for (const name of CoreObject.getAllPropertyNames(handler)) {
    const replacement = jsResult[name];
    if (name === 'constructor' || typeof operations[name] !== 'function' || typeof replacement !== 'function') continue;
    operations[name] = (...params: unknown[]): unknown => replacement.apply(handler, params);
  }
}
