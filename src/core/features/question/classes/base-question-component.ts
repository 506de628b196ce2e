import { Directive, ElementRef, EventEmitter, inject, Input, type OnInit, Output } from '@angular/core';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreLogger } from '@/core/singletons/logger';
import { CoreQuestionHelper } from '../services/question-helper';
import type { CoreQuestionBehaviourButton, CoreQuestionRecord, CoreQuestionShownRecord } from '../types';
import { readOriginalText } from './display/controls';
import { readEssay, readPlagiarism } from './display/essay';
import { readMatchRows } from './display/match';
import { readMultichoice } from './display/multichoice';
import { QuestionParseError, required } from './display/parse-error';
import { readTextInput } from './display/text-input';
import { readUnitRadios, readUnitSelect } from './display/units';

const PARSE_ERROR = 'Aborting because of an error parsing question.';

/**
 * What the components of all types of questions have in common. Each replaces `init` and reads there, out of the site's
 * HTML, what its template shows. The functions for that answer the parsed HTML, or nothing when the question can't be
 * shown: then the activity has been told.
 */
@Directive()
export class CoreQuestionBaseComponent<
  Question extends CoreQuestionShownRecord = CoreQuestionRecord,
> implements OnInit {
  @Input() question?: Question;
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
  @Output() buttonClicked = new EventEmitter<CoreQuestionBehaviourButton>();
  /** Tells that the app can't show the question. */
  @Output() onAbort = new EventEmitter<void>();

  protected readonly hostElement = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  protected readonly logger: CoreLogger;

  /** @param className Of the component itself; names its logger. */
  constructor(className: string) {
    this.logger = CoreLogger.getInstance(className);
  }

  ngOnInit(): void {
    if (this.question) void this.init();
    else this.abort('Aborting because of no question received.');
  }

  init(): void | Promise<void> {
    this.initComponent();
  }

  /** Finds the question's text. */
  initComponent(): HTMLElement | undefined {
    if (!this.question) return undefined;
    this.hostElement.classList.add('core-question-container');
    return this.read((question, element) => {
      question.text = required(element.querySelector('.qtext'), PARSE_ERROR).innerHTML;
    }, this.parseHtml());
  }

  initInputTextComponent(): HTMLElement | undefined {
    return this.read(readTextInput, this.initComponent());
  }

  initCalculatedComponent(): HTMLElement | undefined {
    const element = this.initInputTextComponent();
    if (element && !this.treatCalculatedSelectUnits(element)) this.treatCalculatedRadioUnits(element);
    return element;
  }

  /** Reads a list of units. Answers whether it was found, so that no other form of units has to be looked for. */
  treatCalculatedSelectUnits(element: HTMLElement): boolean {
    return this.readUnits(readUnitSelect, element);
  }

  treatCalculatedRadioUnits(element: HTMLElement): boolean {
    return this.readUnits(readUnitRadios, element);
  }

  initEssayComponent(review = false): HTMLElement | undefined {
    return this.read((question, element) => readEssay(question, element, review), this.initComponent());
  }

  handleEssayPlagiarism(element: HTMLElement): void {
    if (this.question) readPlagiarism(this.question, element);
  }

  /** Keeps the part of the HTML that matches as the text, with the fields in it. */
  initOriginalTextComponent(selector: string): HTMLElement | undefined {
    return this.read((question, element) => {
      question.text = readOriginalText(element, selector);
    }, this.parseHtml());
  }

  initMatchComponent(): HTMLElement | undefined {
    return this.read(readMatchRows, this.initComponent());
  }

  initMultichoiceComponent(): HTMLElement | undefined {
    return this.read(readMultichoice, this.initComponent());
  }

  /** Lets the icons that say whether an answer is right show the site's feedback. */
  protected treatIcons(): void {
    const { component, componentId, contextLevel, contextInstanceId, courseId } = this;
    CoreQuestionHelper.treatCorrectnessIconsClicks(
      this.hostElement,
      component,
      componentId,
      contextLevel,
      contextInstanceId,
      courseId,
    );
  }

  /** Gives up: the activity can't go on in the app. */
  protected abort(reason: string): void {
    this.logger.warn(reason, this.question?.slot);
    CoreQuestionHelper.showComponentError(this.onAbort);
  }

  protected parseHtml(): HTMLElement {
    return CoreDomUtils.convertToElement(this.question?.html ?? '');
  }

  /** Runs a function that may find that the HTML is not what it should be. */
  protected read(
    reader: (question: Question, element: HTMLElement) => void,
    element?: HTMLElement,
  ): HTMLElement | undefined {
    if (!this.question || !element) return undefined; // an earlier step has given up
    try {
      reader(this.question, element);
      return element;
    } catch (error) {
      if (!(error instanceof QuestionParseError)) throw error;
      this.abort(error.message);
      return undefined;
    }
  }

  private readUnits(
    reader: (question: CoreQuestionRecord, element: HTMLElement) => boolean,
    element: HTMLElement,
  ): boolean {
    // also true if the units can't be read, so that nobody looks for them elsewhere
    let found = true;
    if (this.question)
      this.read((question) => {
        found = reader(question, element);
      }, element);
    return !!this.question && found;
  }
}
