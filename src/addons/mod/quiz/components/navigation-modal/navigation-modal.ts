import { Component, Input } from '@angular/core';
import type { CoreQuestionRecord } from '@/core/features/question/types';
import { ModalController } from '@/core/singletons';
import { ADDON_MOD_QUIZ_NO_PAGE } from '../../constants';

/** A question in the list of an attempt. */
export interface AddonModQuizNavigationQuestion extends CoreQuestionRecord {
  /** Class of its state. */
  stateClass?: string;
}

/** What the user wants to see. */
export interface AddonModQuizNavigationModalReturn {
  /** -1 for the summary. */
  page: number;
  slot?: number;
}

const ICONS: Record<string, { name: string; color?: string } | undefined> = {
  'core-question-requiresgrading': { name: 'fas-circle-question' },
  'core-question-correct': { name: 'fas-check', color: 'success' },
  'core-question-partiallycorrect': { name: 'fas-square-check', color: 'warning' },
  'core-question-incorrect': { name: 'fas-xmark', color: 'danger' },
  'core-question-notanswered': { name: 'fas-xmark', color: 'danger' },
};

/** All questions of an attempt, to choose one. */
@Component({
  selector: 'addon-mod-quiz-navigation-modal',
  templateUrl: './navigation-modal.html',
  styleUrl: './navigation-modal.scss',
  standalone: false,
})
export class AddonModQuizNavigationModalComponent {
  @Input() navigation: AddonModQuizNavigationQuestion[] = [];
  /** Whether the user looks at the summary, and not at a page. */
  @Input() summaryShown = false;
  @Input() currentPage?: number;
  @Input() isReview = false;

  readonly summary = ADDON_MOD_QUIZ_NO_PAGE;

  /** The mark for a state; nothing while the question is open. */
  iconOf({ stateClass = '' }: AddonModQuizNavigationQuestion): { name: string; color?: string } | undefined {
    return ICONS[stateClass];
  }

  async loadPage(page: number, slot?: number): Promise<void> {
    const choice: AddonModQuizNavigationModalReturn = { page, slot };
    await ModalController.dismiss(choice);
  }

  async closeModal(): Promise<void> {
    await ModalController.dismiss();
  }
}
