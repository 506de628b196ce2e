/*
 * Starts a question once the page holds what it needs: textRendered and answersRendered each set a
 * flag and try to start, and the attempt that finds both set waits for the images and then calls
 * the subclass's start(). ready() waits on one shared promise, which is resolved after start()
 * ends and also on abort or destruction, so its resolving doesn't prove that anything can be
 * moved.
 */
import { ChangeDetectorRef, Directive, inject, type OnDestroy } from '@angular/core';
import { CorePromisedValue } from '@/core/classes/promised-value';
import { CoreQuestionBaseComponent } from '@/core/features/question/classes/base-question-component';
import type { CoreQuestionShownRecord } from '@/core/features/question/types';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreDirectivesRegistry } from '@/core/singletons/directives-registry';

/** A question of which some texts become things to move once they are on the page. */
@Directive()
export abstract class AddonQtypeDragComponent<Question extends CoreQuestionShownRecord>
  extends CoreQuestionBaseComponent<Question>
  implements OnDestroy
{
  protected textIsRendered = false;
  protected answersAreRendered = false;
  protected destroyed = false;
  private hasStarted = false;
  private readonly started = new CorePromisedValue<void>();
  private readonly changeDetector = inject(ChangeDetectorRef);

  constructor(className: string) {
    super(className);
    this.hostElement.classList.add('core-question-container');
    CoreDirectivesRegistry.register(this.hostElement, this);
  }

  ngOnDestroy(): void {
    // Set first, as startWhenRendered may be waiting for images and checks this flag when it goes
    // on.
    this.destroyed = true;
    this.started.resolve();
  }

  /** Waits until things can be moved. */
  async ready(): Promise<void> {
    await this.started;
  }

  textRendered(): void {
    this.textIsRendered = true;
    void this.startWhenRendered();
  }

  answersRendered(): void {
    this.answersAreRendered = true;
    void this.startWhenRendered();
  }

  /** Brings the question to life. */
  protected abstract start(): void | Promise<void>;

  protected override abort(reason: string): void {
    super.abort(reason);
    this.started.resolve();
  }

  private async startWhenRendered(): Promise<void> {
    if (!this.textIsRendered || !this.answersAreRendered || this.destroyed || this.hasStarted) return;
    // Set before the first await, so a second report that comes while images load can't start the
    // question again.
    this.hasStarted = true;
    await CoreDomUtils.waitForImages(
      this.hostElement.querySelector<HTMLElement>('.core-question-text') ?? this.hostElement,
    );
    if (this.destroyed) return;
    try {
      await this.start();
      // drawn at once, as others wait for the question to be on the page
      if (!this.destroyed) this.changeDetector.detectChanges();
    } finally {
      // Reached even when start() throws, so nobody waiting in ready() hangs.
      this.started.resolve();
    }
  }
}
