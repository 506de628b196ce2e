/*
 * Puts the shared question data into `jsData` at init, then passes the handler name that the
 * behaviour delegate gives for `preferredBehaviour` to the inherited `getHandlerData`.
 */
import { Component, type OnInit } from '@angular/core';
import { CoreQuestionBehaviourDelegate } from '@/core/features/question/services/behaviour-delegate';
import { COMPILE_INIT_TEMPLATE } from '../../classes/compile-init-component';
import { CoreSitePluginsQuestionPartComponent } from '../../classes/question-part-component';

/** What a behaviour that a plugin brings shows below a question. */
@Component({ selector: 'core-site-plugins-question-behaviour', template: COMPILE_INIT_TEMPLATE, standalone: false })
export class CoreSitePluginsQuestionBehaviourComponent extends CoreSitePluginsQuestionPartComponent implements OnInit {
  ngOnInit(): void {
    // Angular runs this hook once, so a question that is bound later fills nothing here.
    if (!this.question) return;
    Object.assign(this.jsData, this.getCommonData());
    this.getHandlerData(CoreQuestionBehaviourDelegate.getHandlerName(this.preferredBehaviour ?? ''));
  }
}
