/*
 * Loads the responses to a feedback page by page and keeps named and anonymous ones apart, while
 * offering them as one list. loadFeedback has to run before the first page is requested, as it
 * provides the feedback id and a valid group. Each loaded page updates the combined list through
 * setItems, which splits it again, and the lengths of the two parts tell how many pages are
 * loaded.
 */
import { CoreError } from '@/core/classes/errors/error';
import {
  type CoreItemsPage,
  CoreRoutedItemsManagerSource,
} from '@/core/classes/items-management/routed-items-manager-source';
import { CoreGroups, type CoreGroupInfo } from '@/core/services/groups';
import type { CoreNavigationParams } from '@/core/services/navigator/types';
import { ADDON_MOD_FEEDBACK_PER_PAGE as PER_PAGE } from '../constants';
import { AddonModFeedback } from '../services/feedback';
import { AddonModFeedbackHelper } from '../services/feedback-helper';
import type {
  AddonModFeedbackAnonymousAttempt,
  AddonModFeedbackAttempt,
  AddonModFeedbackFeedback,
  AddonModFeedbackNamedAttempt,
} from '../types';

/**
 * Tests whether the property exists, not its value, so an attempt with an empty name still counts
 * as a named one.
 */
export const isIdentifiableAttempt = (attempt: AddonModFeedbackAttempt): attempt is AddonModFeedbackNamedAttempt =>
  'fullname' in attempt;
export const isAnonymousAttempt = (attempt: AddonModFeedbackAttempt): attempt is AddonModFeedbackAnonymousAttempt =>
  'number' in attempt;

/** The responses to a feedback: first those with the user's name, then the anonymous ones. */
export class AddonModFeedbackAttemptsSource extends CoreRoutedItemsManagerSource<AddonModFeedbackAttempt> {
  feedback?: AddonModFeedbackFeedback;
  groupInfo?: CoreGroupInfo;
  selectedGroup = 0;
  identifiable?: AddonModFeedbackNamedAttempt[];
  identifiableTotal = 0;
  anonymous?: AddonModFeedbackAnonymousAttempt[];
  anonymousTotal = 0;

  constructor(
    readonly COURSE_ID: number,
    readonly CM_ID: number,
  ) {
    super();
  }

  override getItemPath({ id }: AddonModFeedbackAttempt): string {
    return String(id);
  }

  override getItemQueryParams(): CoreNavigationParams {
    return { groupId: this.selectedGroup };
  }

  async loadFeedback(): Promise<void> {
    this.feedback = await AddonModFeedback.getFeedback(this.COURSE_ID, this.CM_ID);
    this.groupInfo = await CoreGroups.getActivityGroupInfo(this.CM_ID);
    // The selection is checked against the groups just loaded, since the default 0 or an earlier
    // choice may not be available to the user.
    this.selectedGroup = CoreGroups.validateGroupId(this.selectedGroup, this.groupInfo);
  }

  async invalidateCache(): Promise<void> {
    // Without a loaded feedback there is no id to invalidate responses for, so only the group
    // information is dropped.
    await Promise.all([
      CoreGroups.invalidateActivityGroupInfo(this.CM_ID),
      this.feedback && AddonModFeedback.invalidateResponsesAnalysisData(this.feedback.id),
    ]);
  }

  protected override getPageLength(): number {
    return PER_PAGE;
  }

  /** The numbered pages of both lists are loaded together, so the longer list tells how many there are. */
  protected override getPagesLoaded(): number {
    // Both lists are unset until items have been set for the first time, which is different from
    // empty lists.
    if (!this.identifiable || !this.anonymous) return 0;
    return Math.ceil(Math.max(this.identifiable.length, this.anonymous.length) / PER_PAGE);
  }

  protected override setItems(items: AddonModFeedbackAttempt[], hasMoreItems?: boolean): void {
    this.identifiable = items.filter(isIdentifiableAttempt);
    this.anonymous = items.filter(isAnonymousAttempt);
    // Regroups the items, because with several pages, named attempts of a later page would
    // otherwise follow anonymous ones of an earlier page.
    super.setItems([...this.identifiable, ...this.anonymous], hasMoreItems);
  }

  protected override async loadPageItems(page: number): Promise<CoreItemsPage<AddonModFeedbackAttempt>> {
    if (!this.feedback) throw new CoreError("Can't load attempts without feeback");
    const { attempts, totalattempts, anonattempts, totalanonattempts } =
      await AddonModFeedbackHelper.getResponsesAnalysis(this.feedback.id, {
        page,
        groupId: this.selectedGroup,
        cmId: this.CM_ID,
      });
    // Totals are taken from the first page only and stay unchanged while later pages are added.
    if (!page) {
      this.identifiableTotal = totalattempts;
      this.anonymousTotal = totalanonattempts;
    }
    // If a page held 10 attempts, totals of 25 and 7 would give both lists on page 0, but only
    // named attempts on pages 1 and 2. More items are announced after page 1, as 25 > 20, and not
    // after page 2, as 25 < 30.
    return {
      // when a list has only one page, the site sends it again for every later page number
      items: [
        ...(!page || totalattempts > PER_PAGE ? attempts : []),
        ...(!page || totalanonattempts > PER_PAGE ? anonattempts : []),
      ],
      hasMoreItems: Math.max(totalattempts, totalanonattempts) > PER_PAGE * (page + 1),
    };
  }
}
