/*
 * Leads a user through enrolling in a course, from the details of the method to the final answer.
 * Without a key the user is asked to confirm first; then one attempt is made with an empty key,
 * and a prompt follows only if the site calls that key wrong. Both attempts go through
 * tryPassword, which turns a wrong key into an answer and shows any other error before rejecting.
 * So enrol gives false for a refusal already dealt with, and rejects only when the details cannot
 * be read.
 */
import { Injectable } from '@angular/core';
import { CoreWSError } from '@/core/classes/errors/ws-error';
import type { CorePasswordModalResponse } from '@/core/components/password-modal/password-modal';
import { ENROL_INVALID_KEY } from '@/core/features/courses/constants';
import { CoreEnrolAction } from '@/core/features/enrol/constants';
import { CoreEnrol } from '@/core/features/enrol/services/enrol';
import type { CoreEnrolIconRecord, CoreEnrolMethodRecord, CoreEnrolSelfHandler } from '@/core/features/enrol/types';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { makeSingletonProxy, Translate } from '@/core/singletons';
import { AddonEnrolSelf } from './self';

const NAME = 'addon.enrol_self.pluginname';

/** Has users enrol by themselves, with a key where the course has one. */
@Injectable({ providedIn: 'root' })
export class AddonEnrolSelfHandlerService implements CoreEnrolSelfHandler {
  name = 'AddonEnrolSelf';
  type = 'self';
  enrolmentAction = CoreEnrolAction.SELF as const;

  async isEnabled(): Promise<boolean> {
    return true;
  }

  async getInfoIcons(courseId: number): Promise<CoreEnrolIconRecord[]> {
    // A course may have several such methods, some with a key and some without, and gets at most
    // one icon of each kind.
    let isOpen = false,
      hasKey = false;
    for (const { id } of await CoreEnrol.getSupportedCourseEnrolmentMethods(courseId, { type: this.type })) {
      if ((await AddonEnrolSelf.getSelfEnrolmentInfo(id)).enrolpassword) hasKey = true;
      else isOpen = true;
      // Both icons are certain by now, so the details of the remaining methods need not be
      // requested.
      if (isOpen && hasKey) break;
    }
    return [
      ...(isOpen ? [{ label: NAME, icon: 'fas-right-to-bracket' }] : []),
      ...(hasKey ? [{ label: NAME, icon: 'fas-key' }] : []),
    ];
  }

  async enrol(method: CoreEnrolMethodRecord): Promise<boolean> {
    // Rejects after showing the error, so nothing is asked or sent when the details are unknown.
    const info = await this.getInfo(method);
    if (!info.enrolpassword) {
      const [question, noKey] = ['confirmselfenrol', 'nopassword'].map((key) =>
        Translate.instant(`addon.enrol_self.${key}`),
      );
      try {
        // Closing or declining the question rejects, which is why the catch treats it as a plain
        // no.
        await CoreDomUtils.showConfirm(`${question}<br>${noKey}`, method.name);
      } catch {
        // the user has changed his mind
        return false;
      }
    }
    return this.performEnrol(method);
  }

  async invalidate({ id }: CoreEnrolMethodRecord): Promise<void> {
    await AddonEnrolSelf.invalidateSelfEnrolmentInfo(id);
  }

  private async getInfo({ id }: CoreEnrolMethodRecord): ReturnType<typeof AddonEnrolSelf.getSelfEnrolmentInfo> {
    try {
      return await AddonEnrolSelf.getSelfEnrolmentInfo(id);
    } catch (error) {
      void CoreDomUtils.showErrorModalDefault(error, 'addon.enrol_self.errorselfenrol', true);
      throw error;
    }
  }

  /** Tries without a key first, as only the site knows whether it takes one. */
  private async performEnrol(method: CoreEnrolMethodRecord): Promise<boolean> {
    const loading = await CoreDomUtils.showModalLoading('core.loading', true);
    try {
      // A wrong key does not throw but gives validated false, which leads on to the prompt below.
      if ((await this.tryPassword(method)).validated) return true;
    } catch {
      // the user has seen the error
      return false;
    } finally {
      // Runs on every way out, and is awaited so that the loading message is gone before the
      // prompt opens.
      await loading.dismiss();
    }

    try {
      const { validated } = await CoreDomUtils.promptPassword({
        title: method.name,
        placeholder: 'addon.enrol_self.password',
        submit: 'core.courses.enrolme',
        // Each key typed is a real attempt to enrol: once the validator accepts one, the user is
        // enrolled and nothing is left to send.
        validator: (password) => this.tryPassword(method, password),
      });
      return !!validated;
    } catch {
      // the user has closed the dialog, or has seen the error
      return false;
    }
  }

  /** Fails when something else than the key is wrong, and tells the user. */
  private async tryPassword(
    { courseid, id }: CoreEnrolMethodRecord,
    password = '',
  ): Promise<CorePasswordModalResponse> {
    try {
      // selfEnrol gives true or throws, so a refusal always arrives in the catch.
      return { password, validated: await AddonEnrolSelf.selfEnrol(courseid, password, id) };
    } catch (error) {
      // The only error that the user can mend by typing again, so its message goes back to the
      // prompt instead of into a dialog of its own.
      if (error instanceof CoreWSError && error.errorcode === ENROL_INVALID_KEY)
        return { password, validated: false, error: error.message };
      void CoreDomUtils.showErrorModalDefault(error, 'addon.enrol_self.errorselfenrol', true);
      throw error;
    }
  }
}

export const AddonEnrolSelfHandler = makeSingletonProxy(AddonEnrolSelfHandlerService);
