/*
 * Maps web addresses of feedback pages to pages in the app. Each handler has a pattern for one PHP
 * page, and the shared base class enables it when the address has an id and wraps its open method
 * in an action. When that action runs, open loads the feedback helper, turns the text parameters
 * into numbers and lets the helper navigate.
 */
import { Injectable } from '@angular/core';
import { CoreContentLinksHandlerBase } from '@/core/features/contentlinks/classes/base-handler';
import type { CoreContentLinksParams, CoreLinkHandlerAction } from '@/core/features/contentlinks/types';
import { makeSingletonProxy } from '@/core/singletons';
import { ADDON_MOD_FEEDBACK_FEATURE_NAME } from '../../constants';

/**
 * Imported on the first use, so that registering the handlers does not load the helper. Later
 * calls get the already loaded module.
 */
const loadHelper = async () => (await import('../feedback-helper')).AddonModFeedbackHelper;

/** Base of the links to the pages of a feedback. The course module is their "id". */
abstract class FeedbackPageLinkHandler extends CoreContentLinksHandlerBase {
  override featureName = ADDON_MOD_FEEDBACK_FEATURE_NAME;

  /**
   * Called when the user's action runs, not when the link is matched, with the site that was
   * chosen for the action.
   */
  protected abstract open(params: CoreContentLinksParams, siteId: string): Promise<void>;

  /**
   * Some patterns also match without an id. An address with just gopage=2 fits the pattern for the
   * form but is turned down here, so open can rely on an id being present.
   */
  override async isEnabled(_siteId: string, _url: string, { id }: CoreContentLinksParams): Promise<boolean> {
    return id !== undefined;
  }

  override getActions(_siteIds: string[], _url: string, params: CoreContentLinksParams): CoreLinkHandlerAction[] {
    // The list of sites is not used: whoever runs the action passes the site.
    return [{ action: (siteId) => this.open(params, siteId) }];
  }
}

@Injectable({ providedIn: 'root' })
export class AddonModFeedbackAnalysisLinkHandlerService extends FeedbackPageLinkHandler {
  override name = 'AddonModFeedbackAnalysisLinkHandler';
  /**
   * The id must directly follow "?" or "&", so "analysis.php?id=12" matches while
   * "analysis.php?courseid=12" does not.
   */
  override pattern = /\/mod\/feedback\/analysis\.php.*([&?]id=\d+)/;

  protected async open({ id }: CoreContentLinksParams, siteId: string): Promise<void> {
    await (await loadHelper()).openAnalysisLink(Number(id), siteId);
  }
}

/** Links to the form. */
@Injectable({ providedIn: 'root' })
export class AddonModFeedbackCompleteLinkHandlerService extends FeedbackPageLinkHandler {
  override name = 'AddonModFeedbackCompleteLinkHandler';
  override pattern = /\/mod\/feedback\/complete\.php.*([?&](id|gopage)=\d+)/;

  protected async open({ id, gopage }: Partial<CoreContentLinksParams>, siteId: string): Promise<void> {
    const helper = await loadHelper();
    // The page is passed on just when the address names one: gopage=2 gives { page: 2 } and
    // gopage=0 gives { page: 0 }. Without it the options are empty, which leaves the page to the
    // helper.
    await helper.openSubpageLink(Number(id), 'form', siteId, gopage === undefined ? {} : { page: Number(gopage) });
  }
}

/** Links to all questions on one page. */
@Injectable({ providedIn: 'root' })
export class AddonModFeedbackPrintLinkHandlerService extends FeedbackPageLinkHandler {
  override name = 'AddonModFeedbackPrintLinkHandler';
  override pattern = /\/mod\/feedback\/print\.php.*([?&](id)=\d+)/;

  protected async open({ id }: CoreContentLinksParams, siteId: string): Promise<void> {
    // Uses the same subpage as the links to the form; the preview flag is what sets the two apart.
    await (await loadHelper()).openSubpageLink(Number(id), 'form', siteId, { preview: true });
  }
}

/** Links to the responses, or to one of them. */
@Injectable({ providedIn: 'root' })
export class AddonModFeedbackShowEntriesLinkHandlerService extends FeedbackPageLinkHandler {
  override name = 'AddonModFeedbackShowEntriesLinkHandler';
  /**
   * Also accepts showcompleted, the parameter that names a single response.
   */
  override pattern = /\/mod\/feedback\/show_entries\.php.*([?&](id|showcompleted)=\d+)/;

  protected async open(params: CoreContentLinksParams, siteId: string): Promise<void> {
    // Passes the parameters unconverted, because the helper decides between the list and one
    // response. Clicks on notifications use the same method.
    await (await loadHelper()).handleShowEntriesLink(params, siteId);
  }
}

@Injectable({ providedIn: 'root' })
export class AddonModFeedbackShowNonRespondentsLinkHandlerService extends FeedbackPageLinkHandler {
  override name = 'AddonModFeedbackShowNonRespondentsLinkHandler';
  override pattern = /\/mod\/feedback\/show_nonrespondents\.php.*([?&](id)=\d+)/;

  protected async open({ id }: CoreContentLinksParams, siteId: string): Promise<void> {
    await (await loadHelper()).openSubpageLink(Number(id), 'nonrespondents', siteId);
  }
}

export const AddonModFeedbackAnalysisLinkHandler = makeSingletonProxy(AddonModFeedbackAnalysisLinkHandlerService);
export const AddonModFeedbackCompleteLinkHandler = makeSingletonProxy(AddonModFeedbackCompleteLinkHandlerService);
export const AddonModFeedbackPrintLinkHandler = makeSingletonProxy(AddonModFeedbackPrintLinkHandlerService);
export const AddonModFeedbackShowEntriesLinkHandler = makeSingletonProxy(AddonModFeedbackShowEntriesLinkHandlerService);
export const AddonModFeedbackShowNonRespondentsLinkHandler = makeSingletonProxy(
  AddonModFeedbackShowNonRespondentsLinkHandlerService,
);
