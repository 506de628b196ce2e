import { ChangeDetectorRef, Directive, inject, type OnDestroy } from '@angular/core';
import { CoreQuestionBaseComponent } from '@/core/features/question/classes/base-question-component';
import { CoreQuestionHelper } from '@/core/features/question/services/question-helper';
import type { CoreQuestionShownRecord } from '@/core/features/question/types';
import { CoreDomUtils } from '@/core/services/dom-utils';

/** A question of which some texts become things to move once they are on the page. */
@Directive()
export abstract class AddonQtypeDragComponent<Question extends CoreQuestionShownRecord> extends CoreQuestionBaseComponent<Question> implements OnDestroy {
  protected textIsRendered = false;
  protected answersAreRendered = false;
  protected destroyed = false;
  private hasStarted = false;
  private readonly changeDetector = inject(ChangeDetectorRef);

  ngOnDestroy(): void {
    this.destroyed = true;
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

  protected treatIcons(): void {
    const { component, componentId, contextLevel, contextInstanceId, courseId } = this;
    CoreQuestionHelper.treatCorrectnessIconsClicks(this.hostElement, component, componentId, contextLevel, contextInstanceId, courseId);
  }

  private async startWhenRendered(): Promise<void> {
    if (!this.textIsRendered || !this.answersAreRendered || this.destroyed || this.hasStarted) return;
    this.hasStarted = true;
    await CoreDomUtils.waitForImages(this.hostElement.querySelector<HTMLElement>('.core-question-text') ?? this.hostElement);
    if (this.destroyed) return;
    await this.start();
    this.changeDetector.markForCheck();
  }
}
