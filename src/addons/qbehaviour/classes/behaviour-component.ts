/*
 * Holds the inputs and outputs that components below a question share, so that they can all be
 * bound in the same way. Subclasses add a selector and a template; clicks on buttons and aborts go
 * back out as events.
 */
import { Directive, EventEmitter, Input, Output } from '@angular/core';
import type { CoreQuestionBehaviourButton, CoreQuestionRecord } from '@/core/features/question/types';

/** What every component below a question is given. */
@Directive()
export abstract class AddonQbehaviourComponent {
  @Input() question?: CoreQuestionRecord;
  @Input() component?: string;
  @Input() componentId?: number;
  @Input() attemptId?: number;
  @Input() offlineEnabled?: boolean;
  @Input() contextLevel?: string;
  @Input() contextInstanceId?: number;
  @Input() courseId?: number;
  @Input() review?: boolean;
  @Input() preferredBehaviour?: string;
  @Output() buttonClicked = new EventEmitter<CoreQuestionBehaviourButton>();
  @Output() onAbort = new EventEmitter<void>();
}
