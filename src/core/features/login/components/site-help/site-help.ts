/*
 * Shows the help questions with at most one answer open. Once the view exists, the answers are
 * measured side by side, and their heights go into a CSS variable before the hydrated class is
 * set. The waits this needs are kept in a set, so that destroying the component can cancel those
 * still running.
 */
import {
  type AfterViewInit,
  Component,
  ElementRef,
  HostBinding,
  type OnDestroy,
  type QueryList,
  ViewChildren,
} from '@angular/core';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreUtils } from '@/core/services/utils';
import { ModalController } from '@/core/singletons';
import { type CoreLoginSiteHelpQuestion, CoreLoginSiteHelpQuestionFormat, getSiteHelpQuestions } from './questions';

interface CancellableWait extends Promise<unknown> {
  cancel(): void;
}

/** Answers questions of people who can't find or open their site. */
@Component({
  selector: 'core-login-site-help',
  templateUrl: './site-help.html',
  styleUrl: './site-help.scss',
  standalone: false,
})
export class CoreLoginSiteHelpComponent implements AfterViewInit, OnDestroy {
  @ViewChildren('answer') private answers!: QueryList<ElementRef<HTMLElement>>;

  readonly formats = CoreLoginSiteHelpQuestionFormat;
  readonly questions = getSiteHelpQuestions();
  openQuestion?: number;
  /** Whether the heights of the answers are known, which the animations need. */
  @HostBinding('class.hydrated') hydrated = false;

  private readonly waits = new Set<CancellableWait>();

  async ngAfterViewInit(): Promise<void> {
    await Promise.all(this.answers.map(({ nativeElement }) => this.measure(nativeElement)));
    this.hydrated = true;
  }

  ngOnDestroy(): void {
    this.waits.forEach((wait) => wait.cancel());
  }

  toggle({ id }: CoreLoginSiteHelpQuestion): void {
    // With question 2 open, toggling 2 closes it, and toggling 3 opens 3 and thereby closes 2.
    this.openQuestion = this.openQuestion === id ? undefined : id;
  }

  isOpen({ id }: CoreLoginSiteHelpQuestion): boolean {
    return this.openQuestion === id;
  }

  close(): void {
    void ModalController.dismiss();
  }

  /** Keeps a wait until it ends, so that it is cancelled when the page is left. */
  async track<T>(wait: Promise<T> & CancellableWait): Promise<T> {
    this.waits.add(wait);
    try {
      return await wait;
    } finally {
      // Runs after a failure too, so the set holds nothing but waits that are still running.
      this.waits.delete(wait);
    }
  }

  /**
   * The order matters: an answer has no height before it is laid out, and a height read before its
   * images have loaded could be too small.
   */
  private async measure(answer: HTMLElement): Promise<void> {
    await this.track(CoreUtils.waitFor(() => answer.clientHeight !== 0));
    await this.track(CoreDomUtils.waitForImages(answer));
    answer.style.setProperty('--height', `${answer.clientHeight}px`);
  }
}
