/*
 * Turns the enrolment types and methods of a course into what a page shows: icons, or the open
 * methods grouped by what the app can do with them. Both ways ask the delegate for the action of a
 * type. The icons need only the names of the types, while the grouping first reads the methods
 * from the site.
 */
import { Injectable } from '@angular/core';
import { CoreUtils } from '@/core/services/utils';
import { makeSingletonProxy } from '@/core/singletons';
import { CoreEnrolAction } from '../constants';
import type { CoreEnrolIconRecord, CoreEnrolMethodsByType } from '../types';
import { CoreEnrol } from './enrol';
import { CoreEnrolDelegate } from './enrol-delegate';

const BROWSER_ICON: CoreEnrolIconRecord = {
  className: 'enrol_browser',
  label: 'core.courses.otherenrolments',
  icon: 'fas-up-right-from-square',
};
const LOCKED_ICON: CoreEnrolIconRecord = {
  className: 'enrol_locked',
  label: 'core.courses.notenrollable',
  icon: 'fas-lock',
};

/** Prepares enrolment methods for being shown. */
@Injectable({ providedIn: 'root' })
export class CoreEnrolHelperService {
  /** @param methodTypes The types of enrolment that a list of courses has for this course. */
  async getEnrolmentIcons(methodTypes: string[], courseId: number): Promise<CoreEnrolIconRecord[]> {
    const icons: CoreEnrolIconRecord[] = [];
    let needsBrowser = false;
    await Promise.all(
      CoreUtils.uniqueArray(methodTypes).map(async (type) => {
        const typeIcons = await CoreEnrolDelegate.getInfoIcons(type, courseId);
        // The types are asked in parallel, so the icons are in the order in which the answers
        // arrive.
        icons.push(...typeIcons);
        // Several such types share one browser icon, and a type with icons of its own doesn't add
        // it.
        needsBrowser ||= !typeIcons.length && CoreEnrolDelegate.getEnrolmentAction(type) === CoreEnrolAction.BROWSER;
      }),
    );
    if (needsBrowser) icons.push({ ...BROWSER_ICON });
    // Handed out as a copy, so that a caller who changes it leaves the constant as it is.
    return icons.length ? icons : [{ ...LOCKED_ICON }];
  }

  /**
   * @param methodTypes The types of enrolment that a list of courses has for this course. The site may not send a
   * method for each of them.
   */
  async getEnrolmentsByType(courseId: number, methodTypes: string[] = []): Promise<CoreEnrolMethodsByType> {
    const methods = await CoreEnrol.getCourseEnrolmentMethods(courseId);
    const open = methods.filter(({ status }) => CoreUtils.isTrueOrOne(status));
    const actionOf = ({ type }: { type: string }): CoreEnrolAction => CoreEnrolDelegate.getEnrolmentAction(type);

    // Compared with all methods, not just the open ones: if the site sends `fee` as closed, `fee`
    // in the list doesn't set `hasBrowser`.
    const unseen = methodTypes
      .filter((type) => !methods.some((method) => method.type === type))
      .map((type) => ({ type }));
    const actions = [...open, ...unseen].map(actionOf);
    return {
      self: open.filter((method) => actionOf(method) === CoreEnrolAction.SELF),
      guest: open.filter((method) => actionOf(method) === CoreEnrolAction.GUEST),
      hasBrowser: actions.includes(CoreEnrolAction.BROWSER),
      hasNotSupported: actions.includes(CoreEnrolAction.NOT_SUPPORTED),
    };
  }
}

export const CoreEnrolHelper = makeSingletonProxy(CoreEnrolHelperService);
