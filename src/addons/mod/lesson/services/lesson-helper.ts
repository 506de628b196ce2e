import { Injectable } from '@angular/core';
import { joinParts } from '@/core/classes/join-parts';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreTextUtils } from '@/core/services/text-utils';
import { makeSingletonProxy } from '@/core/singletons';
import { AddonModLessonPageSubtypes } from '../constants';
import type { AddonModLessonGetPageDataWSResponse } from '../types';
import * as forms from './lesson-helper/forms';
import * as reports from './lesson-helper/reports';
import { isQuestionPage } from './lesson/access';

export type { AddonModLessonPageQuestion } from './lesson-helper/forms';
export type { AddonModLessonContentAnswer, AddonModLessonReportAnswer } from './lesson-helper/reports';

/** The way to the next activity, at the end of a lesson. */
export interface AddonModLessonNextActivityLink {
  /** Whether it is a link. */
  formatted: boolean;
  /** HTML. */
  label: string;
  href: string;
}

/** A button of a content page. */
export interface AddonModLessonBranchButton {
  id: string;
  title: string;
  /** HTML. */
  content: string;
  /** What the site wants to know when it is pressed. */
  data: Record<string, string>;
}

/**
 * Reads the HTML of the site's own pages, so that the app can show them with its own controls. The parts are in
 * `lesson-helper/`.
 */
@Injectable({ providedIn: 'root' })
export class AddonModLessonHelperProvider extends joinParts(() => [forms, reports]) {
  formatActivityLink(html: string): AddonModLessonNextActivityLink {
    const link = CoreDomUtils.convertToElement(html).querySelector('a');
    return link
      ? { formatted: true, label: link.innerHTML, href: link.getAttribute('href') ?? '' }
      : { formatted: false, label: html, href: '' };
  }

  getPageButtonsFromHtml(html: string): AddonModLessonBranchButton[] {
    const element = CoreDomUtils.convertToElement(html);
    const container =
      element.querySelector('.branchbuttoncontainer') ??
      (element.querySelector('form input[type="submit"]') && element);
    return Array.from(container?.querySelectorAll('form') ?? []).flatMap((form) => {
      const submit = form.querySelector<HTMLInputElement | HTMLButtonElement>(
        'input[type="submit"], button[type="submit"]',
      );
      const inputs = Array.from(form.querySelectorAll('input'));
      if (!submit || !inputs.length) return [];
      return [
        {
          id: submit.id,
          title: submit.title || submit.value,
          content: submit.tagName === 'INPUT' ? CoreTextUtils.escapeHTML(submit.value) : submit.innerHTML.trim(),
          data: Object.fromEntries(
            inputs.filter(({ type }) => type !== 'submit').map(({ name, value }) => [name, value]),
          ),
        },
      ];
    });
  }

  /** What the page has to say, without its form. */
  getPageContentsFromPageData({ page, pagecontent = '' }: AddonModLessonGetPageDataWSResponse): string {
    const contents = CoreDomUtils.convertToElement(pagecontent).querySelector('.contents');
    if (contents) return contents.innerHTML.trim();
    const isKnown = isQuestionPage(page?.type) || page?.qtype === AddonModLessonPageSubtypes.BRANCH_TABLE;
    return isKnown ? (page?.contents ?? '') : pagecontent;
  }

  /** The user has just read the question. */
  removeQuestionFromFeedback(html: string): string {
    const element = CoreDomUtils.convertToElement(html);
    CoreDomUtils.removeElement(element, '.generalbox:not(.feedback):not(.correctanswer)');
    return element.innerHTML.trim();
  }
}

export const AddonModLessonHelper = makeSingletonProxy(AddonModLessonHelperProvider);
