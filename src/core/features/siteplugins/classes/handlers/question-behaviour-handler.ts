import type { Type } from '@angular/core';
import { CoreQuestionBehaviourBaseHandler } from '@/core/features/question/classes/base-behaviour-handler';

/** A behaviour of questions that a plugin brings, with or without something to show. */
export class CoreSitePluginsQuestionBehaviourHandler extends CoreQuestionBehaviourBaseHandler {
  constructor(
    public override name: string,
    public override type: string,
    private readonly hasTemplate: boolean,
  ) {
    super();
  }

  override async handleQuestion(): Promise<Type<unknown>[] | undefined> {
    if (!this.hasTemplate) return undefined;
    return [(await import('../../components/components.module')).CoreSitePluginsQuestionBehaviourComponent];
  }
}
