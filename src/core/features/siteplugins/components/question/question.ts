/*
 * Fills `jsData` with the shared question data and three inputs of its own at init, then has the
 * inherited `getHandlerData` work with the handler found for the question's type.
 */
import { Component, type OnInit } from '@angular/core';
import { CoreQuestionDelegate } from '@/core/features/question/services/question-delegate';
import { COMPILE_INIT_TEMPLATE } from '../../classes/compile-init-component';
import { CoreSitePluginsQuestionPartComponent } from '../../classes/question-part-component';

/** A question whose type a plugin brings. */
@Component({ selector: 'core-site-plugins-question', template: COMPILE_INIT_TEMPLATE, standalone: false })
export class CoreSitePluginsQuestionComponent extends CoreSitePluginsQuestionPartComponent implements OnInit {
  ngOnInit(): void {
    const { question, courseId, review, preferredBehaviour } = this;
    if (!question) return;
    // The last source wins, so these three replace values of the same name in the common data.
    Object.assign(this.jsData, this.getCommonData(), { courseId, review, preferredBehaviour });
    // A question of type `essay` is looked up as `qtype_essay`.
    this.getHandlerData(CoreQuestionDelegate.getHandlerName(`qtype_${question.type}`));
  }
}
