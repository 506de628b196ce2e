import { Component, EventEmitter, Input, Output } from '@angular/core';
import type { CoreQuestionBaseComponent } from '../../classes/base-question-component';

/** A text of a question, with the files and filters of the activity that the question stands in. */
@Component({
  selector: 'core-question-text',
  template: `
    <core-format-text
      [text]="text"
      [component]="owner.component"
      [componentId]="owner.componentId"
      [contextLevel]="owner.contextLevel"
      [contextInstanceId]="owner.contextInstanceId"
      [courseId]="owner.courseId"
      (afterRender)="afterRender.emit()"
    ></core-format-text>
  `,
  styles: ':host { display: block; }',
  standalone: false,
})
export class CoreQuestionTextComponent {
  @Input() text?: string;
  /** The question's component. */
  @Input({ required: true }) owner!: Pick<
    CoreQuestionBaseComponent,
    'component' | 'componentId' | 'contextLevel' | 'contextInstanceId' | 'courseId'
  >;
  /** Tells that the text is on the page. */
  @Output() readonly afterRender = new EventEmitter<void>();
}
