import {
  ChangeDetectorRef,
  Component,
  ElementRef,
  EventEmitter,
  inject,
  Input,
  type OnDestroy,
  type OnInit,
  Output,
  type Type,
  ViewEncapsulation,
} from '@angular/core';
import { CorePromisedValue } from '@/core/classes/promised-value';
import { isOn } from '@/core/directives/flags';
import { CoreUtils } from '@/core/services/utils';
import { Translate } from '@/core/singletons';
import { CoreDirectivesRegistry } from '@/core/singletons/directives-registry';
import { CoreLogger } from '@/core/singletons/logger';
import { CoreQuestionBehaviourDelegate } from '../../services/behaviour-delegate';
import { CoreQuestionDelegate } from '../../services/question-delegate';
import { CoreQuestionHelper } from '../../services/question-helper';
import type { CoreQuestionBehaviourButton, CoreQuestionHiddenInput, CoreQuestionRecord } from '../../types';

/**
 * A question of an attempt, with all that belongs to it: what its behaviour offers, what is wrong, what the site says
 * of the answer.
 */
@Component({
  selector: 'core-question',
  templateUrl: './question.html',
  styleUrl: './question.scss',
  // the styles also have to reach the site's HTML, which the template doesn't contain
  encapsulation: ViewEncapsulation.None,
  standalone: false,
})
export class CoreQuestionComponent implements OnInit, OnDestroy {
  @Input() question?: CoreQuestionRecord;
  /** Component of the activity. */
  @Input() component?: string;
  @Input() componentId?: number;
  @Input() attemptId?: number;
  /** Id of the use of the attempt's questions. */
  @Input() usageId?: number;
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

  componentClass?: Type<unknown>;
  behaviourComponents: Type<unknown>[] = [];
  /** What the components of the type and the behaviour are given. */
  data: Record<string, unknown> = {};
  seqCheck?: CoreQuestionHiddenInput;
  validationError?: string;
  isAborted = false;

  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly changeDetector = inject(ChangeDetectorRef);
  private readonly logger = CoreLogger.getInstance('CoreQuestionComponent');
  private readonly prepared = new CorePromisedValue<void>();
  private isDestroyed = false;

  constructor() {
    CoreDirectivesRegistry.register(this.element, this);
  }

  get loaded(): boolean {
    return this.prepared.isResolved();
  }

  async ngOnInit(): Promise<void> {
    this.offlineEnabled = isOn(this.offlineEnabled);
    try {
      await this.prepare();
    } finally {
      this.prepared.resolve();
      this.changeDetector.markForCheck();
    }
  }

  ngOnDestroy(): void {
    this.isDestroyed = true;
  }

  /** Waits until the question is on the page, also when there is nothing that can be shown. */
  async ready(): Promise<void> {
    await this.prepared;
    // the component of the question's type is created in the next tick
    await CoreUtils.nextTicks(2);
    await CoreDirectivesRegistry.waitDirectivesReady(this.element, 'core-format-text');
    // the elements that are made out of the texts
    await CoreDirectivesRegistry.waitDirectivesReady(this.element, '.core-question-container');
  }

  /** Takes over what the site now wants back, if it is among the values by slot. */
  updateSequenceCheck(sequenceChecks: Record<number, CoreQuestionHiddenInput>): void {
    const check = this.question && sequenceChecks[this.question.slot];
    if (!check) return;
    this.seqCheck = check;
    this.changeDetector.detectChanges();
  }

  private async prepare(): Promise<void> {
    const { question } = this;
    await Promise.all([
      CoreQuestionDelegate.whenHandlersUpdated(),
      CoreQuestionBehaviourDelegate.whenHandlersUpdated(),
    ]);
    if (!question || (question.type !== 'random' && !CoreQuestionDelegate.isQuestionSupported(question.type))) return;

    const componentClass = await CoreUtils.ignoreErrors(CoreQuestionDelegate.getComponentForQuestion(question));
    // who has left, or changed the account, must not be told that their new site can't show the question
    if (!componentClass || this.isDestroyed) return;

    CoreQuestionHelper.extractQuestionScripts(question, this.usageId);
    const behaviour = CoreQuestionDelegate.getBehaviourForQuestion(question, this.preferredBehaviour ?? '');
    if (!CoreQuestionBehaviourDelegate.isBehaviourSupported(behaviour)) {
      const error = `${Translate.instant('addon.mod_quiz.errorbehaviournotsupported')} ${behaviour}`;
      return this.abort('Aborting question because the behaviour is not supported.', error);
    }
    this.seqCheck = CoreQuestionHelper.getQuestionSequenceCheckFromHtml(question.html);
    if (!this.seqCheck) return this.abort("Aborting question because couldn't retrieve sequence check.");

    // the button stands inside the feedback, which is taken out below
    CoreQuestionHelper.extractQbehaviourRedoButton(question);
    await this.loadAnswers(question);
    CoreQuestionHelper.extractQuestionFeedback(question);
    CoreQuestionHelper.extractQuestionComment(question);
    try {
      this.behaviourComponents =
        (await CoreQuestionBehaviourDelegate.handleQuestion(this.preferredBehaviour ?? '', question)) ?? [];
    } finally {
      CoreQuestionHelper.extractControls(question);
      this.data = this.getData();
      this.componentClass = componentClass;
    }
  }

  /** Puts the answers of this device into the question. */
  private async loadAnswers(question: CoreQuestionRecord): Promise<void> {
    this.validationError = CoreQuestionHelper.getValidationErrorFromHtml(question.html);
    if (this.offlineEnabled && this.component && this.attemptId) {
      await CoreQuestionHelper.loadLocalAnswers(question, this.component, this.attemptId);
      this.validationError = CoreQuestionDelegate.getValidationError(
        question,
        question.localAnswers ?? {},
        this.validationError,
        this.component,
        this.componentId ?? this.attemptId,
      );
    } else {
      question.localAnswers = {};
    }
    CoreQuestionHelper.loadLocalAnswersInHtml(question);
  }

  private getData(): Record<string, unknown> {
    const {
      question,
      component,
      componentId,
      attemptId,
      offlineEnabled,
      contextLevel,
      contextInstanceId,
      courseId,
      review,
      preferredBehaviour,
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
      courseId,
      review,
      preferredBehaviour,
      buttonClicked,
      onAbort,
    };
  }

  private abort(reason: string, error?: string): void {
    this.isAborted = true;
    this.seqCheck = undefined;
    this.logger.warn(reason, this.question?.slot);
    CoreQuestionHelper.showComponentError(this.onAbort, error);
  }
}
