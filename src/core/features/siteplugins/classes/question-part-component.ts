import { Directive, EventEmitter, Input, Output } from '@angular/core';
import type { CoreQuestionBehaviourButton, CoreQuestionRecord } from '@/core/features/question/types';
import { CoreSitePluginsCompileInitComponent } from './compile-init-component';

/** What the components of types of questions and those of behaviours are given. */
@Directive()
export abstract class CoreSitePluginsQuestionPartComponent extends CoreSitePluginsCompileInitComponent {
  @Input() question?: CoreQuestionRecord;
  /** Component of the activity. */
  @Input() component?: string;
  @Input() componentId?: number;
  @Input() attemptId?: number;
  /** Whether answers may be on the device that the site doesn't know. */
  @Input() offlineEnabled?: boolean | string;
  @Input() contextLevel?: string;
  @Input() contextInstanceId?: number;
  @Input() courseId?: number;
  /** Whether the question can only be looked at. */
  @Input() review?: boolean;
  @Input() preferredBehaviour?: string;
  @Output() readonly buttonClicked = new EventEmitter<CoreQuestionBehaviourButton>();
  /** Tells that the app can't show the question. */
  @Output() readonly onAbort = new EventEmitter<void>();

  /** What the templates of both kinds are given. */
  protected getCommonData(): Record<string, unknown> {
    const {
      question,
      component,
      componentId,
      attemptId,
      offlineEnabled,
      contextLevel,
      contextInstanceId,
      buttonClicked,
      onAbort,
    } = this;
    return {
      question,
      component,
      componentId,
      attemptId,
      offlineEnabled,
      contextLevel,
      contextInstanceId,
      buttonClicked,
      onAbort,
    };
  }
}
