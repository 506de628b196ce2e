/*
 * Shows one submitted response with its questions and printed answers. The ids come from the
 * route, and a swipe manager is started on the attempts source before the data is fetched. The
 * feedback is loaded first because its id is needed to ask for the attempt and the questions,
 * which are then joined by item id. A failure on the way shows an error and goes back, unless the
 * page is already destroyed.
 */
import { Component, DestroyRef, inject, type OnDestroy, type OnInit } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import { CoreRoutedItemsManagerSourcesTracker } from '@/core/classes/items-management/routed-items-manager-sources-tracker';
import { CoreAnalytics, CoreAnalyticsEventType } from '@/core/services/analytics';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreTextUtils } from '@/core/services/text-utils';
import { AddonModFeedbackAttemptsSwipeManager } from '../../classes/attempts-managers';
import { AddonModFeedbackAttemptsSource, isIdentifiableAttempt } from '../../classes/attempts-source';
import { type AddonModFeedbackFormItem, getItemForm } from '../../classes/item-form';
import { ADDON_MOD_FEEDBACK_COMPONENT } from '../../constants';
import { AddonModFeedback } from '../../services/feedback';
import { AddonModFeedbackHelper } from '../../services/feedback-helper';
import type {
  AddonModFeedbackAnonymousAttempt,
  AddonModFeedbackAttempt,
  AddonModFeedbackFeedback,
  AddonModFeedbackNamedAttempt,
} from '../../types';

/** One response to a feedback. */
@Component({
  selector: 'page-addon-mod-feedback-attempt',
  templateUrl: './attempt.html',
  styleUrl: './attempt.scss',
  standalone: false,
})
export class AddonModFeedbackAttemptPage implements OnInit, OnDestroy {
  readonly component = ADDON_MOD_FEEDBACK_COMPONENT;
  cmId = 0;
  courseId = 0;
  attempts?: AddonModFeedbackAttemptsSwipeManager;
  feedback?: AddonModFeedbackFeedback;
  /** Either this or the anonymous attempt is set. */
  attempt?: AddonModFeedbackNamedAttempt;
  anonAttempt?: AddonModFeedbackAnonymousAttempt;
  /**
   * For a label, submittedValue holds the label's own content; for other items it is the printed
   * answer, or undefined if the attempt has no response for that item.
   */
  items: (AddonModFeedbackFormItem & { submittedValue?: string })[] = [];
  loaded = false;

  private readonly route = inject(ActivatedRoute);
  private readonly destroyRef = inject(DestroyRef);

  async ngOnInit(): Promise<void> {
    const { route } = this;
    try {
      this.cmId = CoreNavigator.getRequiredRouteNumberParam('cmId', { route });
      this.courseId = CoreNavigator.getRequiredRouteNumberParam('courseId', { route });
      const attemptId = CoreNavigator.getRequiredRouteNumberParam('attemptId', { route });
      // The attempts page asks for its source with the same class and the same order of ids, so
      // keep the two in step: swapped ids would ask for a different source.
      const source = CoreRoutedItemsManagerSourcesTracker.getOrCreateSource(AddonModFeedbackAttemptsSource, [
        this.courseId,
        this.cmId,
      ]);
      // Stored before start() is awaited, so that ngOnDestroy can destroy the manager even if the
      // user leaves while it is still starting.
      this.attempts = new AddonModFeedbackAttemptsSwipeManager(source);
      await this.attempts.start();
      await this.fetchData(attemptId, CoreNavigator.getRouteNumberParam('groupId', { route }));
    } catch (error) {
      // the user has left the page already
      if (this.destroyRef.destroyed) return;
      void CoreDomUtils.showErrorModalDefault(error, 'core.course.errorgetmodule', true);
      void CoreNavigator.backFrom(this.route, this.destroyRef);
    } finally {
      // Also runs after a failure and after the early return above, so loaded means that loading
      // has ended, not that there is data.
      this.loaded = true;
    }
  }

  ngOnDestroy(): void {
    this.attempts?.destroy();
  }

  private async fetchData(attemptId: number, groupId?: number): Promise<void> {
    const { cmId, courseId } = this;
    const feedback = (this.feedback = await AddonModFeedback.getFeedback(courseId, cmId));
    const attempt = await AddonModFeedback.getAttempt(feedback.id, attemptId, { cmId, groupId });
    // The helper works on lists, so the single attempt is wrapped and the first result taken out
    // again.
    if (isIdentifiableAttempt(attempt)) [this.attempt] = await AddonModFeedbackHelper.addImageProfile([attempt]);
    else this.anonAttempt = attempt;

    const { items } = await AddonModFeedback.getItems(feedback.id, { cmId });
    // Items without a form are dropped before the answers are added. If the responses hold only id
    // 7 with printval "Yes", item 7 gets "Yes" and a non-label item 8 gets undefined.
    this.items = items
      .map((item) => getItemForm(item, true))
      .filter((item) => !!item)
      .map((item) => ({
        ...item,
        submittedValue:
          item.typ === 'label'
            ? CoreTextUtils.replacePluginfileUrls(item.presentation, item.itemfiles ?? [])
            : attempt.responses.find(({ id }) => id === item.id)?.printval,
      }));
    void this.logView(feedback, attempt);
  }

  private async logView({ id, name }: AddonModFeedbackFeedback, attempt: AddonModFeedbackAttempt): Promise<void> {
    // An anonymous attempt adds no user to the address. With cmId 12, user 5 and attempt 40 the
    // query is id=12&userid=5&showcompleted=40; without a user it is id=12&showcompleted=40.
    const user = isIdentifiableAttempt(attempt) ? `&userid=${attempt.userid}` : '';
    await CoreAnalytics.logEvent({
      type: CoreAnalyticsEventType.VIEW_ITEM,
      ws: 'mod_feedback_get_responses_analysis',
      name,
      data: { id: attempt.id, feedbackid: id, category: 'feedback' },
      url: `/mod/feedback/show_entries.php?id=${this.cmId}${user}&showcompleted=${attempt.id}`,
    });
  }
}
