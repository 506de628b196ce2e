import { Directive, ElementRef, inject, Input, type OnChanges } from '@angular/core';
import { CoreUtils } from '@/core/services/utils';
import { CoreDirectivesRegistry } from '@/core/singletons/directives-registry';

/** How long questions wait for each other, in milliseconds. */
const PATIENCE = 250;

/** Shows the questions in it once all of them have their size, so that nothing moves under a finger. One that takes long comes later. */
@Directive({ selector: '[addonModQuizTogether]', standalone: false })
export class AddonModQuizTogetherDirective implements OnChanges {
  /** The questions, as another list for each page. */
  @Input({ required: true }) addonModQuizTogether!: unknown[];

  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  async ngOnChanges(): Promise<void> {
    const questions = this.addonModQuizTogether;
    this.element.style.visibility = 'hidden';
    await CoreUtils.nextTick(); // they are about to be there
    const ready = CoreDirectivesRegistry.waitDirectivesReady(this.element, 'core-question');
    await CoreUtils.ignoreErrors(CoreUtils.timeoutPromise(ready, PATIENCE));
    if (questions === this.addonModQuizTogether) this.element.style.removeProperty('visibility');
  }
}
