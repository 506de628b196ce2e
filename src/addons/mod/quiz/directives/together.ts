import {
  ChangeDetectorRef,
  Directive,
  ElementRef,
  inject,
  Input,
  NgZone,
  type OnChanges,
  type OnDestroy,
} from '@angular/core';
import { CorePromisedValue } from '@/core/classes/promised-value';
import { CoreUtils } from '@/core/services/utils';
import { CoreDirectivesRegistry } from '@/core/singletons/directives-registry';
import type { AddonModQuizQuestion } from '../classes/questions';

/** How many questions are drawn at once: more than fit on any screen. */
const STEP = 10;

/** How long the first questions wait for each other, and the others for those before them, in milliseconds. */
const PATIENCE = 250;
const STEP_PATIENCE = 2000;

/**
 * Shows questions once all that fit on a screen have their size, so that nothing moves under a finger. One that takes
 * long comes later, and so do the others, in steps: a page may have hundreds, and the screen has to answer meanwhile.
 */
@Directive({
  selector: '[addonModQuizTogether]',
  exportAs: 'addonModQuizTogether',
  standalone: false,
  host: { class: 'addon-mod-quiz-together' },
})
export class AddonModQuizTogetherDirective implements OnChanges, OnDestroy {
  /** The questions, as another list for each page. */
  @Input({ required: true }) addonModQuizTogether!: AddonModQuizQuestion[];

  /** Those to draw by now. */
  drawn: AddonModQuizQuestion[] = [];

  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly changeDetector = inject(ChangeDetectorRef);
  private readonly zone = inject(NgZone);
  private complete = new CorePromisedValue<void>();

  constructor() {
    CoreDirectivesRegistry.register(this.element, this);
  }

  ngOnChanges(): void {
    // nobody has to wait any more for the questions of the page before
    this.complete.resolve();
    this.complete = new CorePromisedValue();
    this.element.style.visibility = 'hidden';
    this.drawn = this.addonModQuizTogether.slice(0, STEP);
    // outside of Angular's zone, as waiting changes nothing that would have to be checked
    void this.zone.runOutsideAngular(() => this.drawAll(this.addonModQuizTogether, this.complete));
  }

  ngOnDestroy(): void {
    this.complete.resolve();
  }

  /** Waits until all questions are on the page, with their size. */
  async ready(): Promise<void> {
    while (!this.complete.isResolved()) await this.complete;
    await CoreDirectivesRegistry.waitDirectivesReady(this.element, 'core-question');
  }

  private async drawAll(questions: AddonModQuizQuestion[], complete: CorePromisedValue<void>): Promise<void> {
    await this.waitFrom(0, PATIENCE);
    if (complete.isResolved()) return;
    this.element.style.removeProperty('visibility');

    while (this.drawn.length < questions.length) {
      const { length } = this.drawn;
      this.zone.run(() => {
        this.drawn = questions.slice(0, length + STEP);
        this.changeDetector.markForCheck();
      });
      await this.waitFrom(length, STEP_PATIENCE);
      if (complete.isResolved()) return;
    }
    complete.resolve();
  }

  /** Waits for the questions from an index on. */
  private async waitFrom(index: number, patience: number): Promise<void> {
    // the questions are created in the next tick
    await CoreUtils.nextTick();
    const elements = Array.from(this.element.querySelectorAll('core-question')).slice(index);
    const ready = Promise.all(elements.map((element) => CoreDirectivesRegistry.waitDirectiveReady(element)));
    await CoreUtils.ignoreErrors(CoreUtils.timeoutPromise(ready, patience));
  }
}
