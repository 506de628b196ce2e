import type { Type } from '@angular/core';
import { CoreQuestionBaseHandler } from '@/core/features/question/classes/base-question-handler';

/** A type of question whose template comes from a plugin. Its script replaces what the base answers. */
export class CoreSitePluginsQuestionHandler extends CoreQuestionBaseHandler {
  constructor(
    public override name: string,
    public override type: string,
  ) {
    super();
  }

  override async getComponent(): Promise<Type<unknown>> {
    return (await import('../../components/components.module')).CoreSitePluginsQuestionComponent;
  }
}
