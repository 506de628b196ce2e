/*
 * Decides whether somebody may look into a course as a guest, asking for a password where the
 * method requires one. canAccess only reports what would be needed, while validateAccess goes
 * through with it and may open the password dialog. Both start from the details that
 * AddonEnrolGuest reads for the method, and the same service checks what is typed.
 */
import { Injectable } from '@angular/core';
import { CoreEnrolAction } from '@/core/features/enrol/constants';
import { CoreEnrol } from '@/core/features/enrol/services/enrol';
import type {
  CoreEnrolAccessResult,
  CoreEnrolGuestHandler,
  CoreEnrolIconRecord,
  CoreEnrolMethodRecord,
} from '@/core/features/enrol/types';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreUtils } from '@/core/services/utils';
import { makeSingletonProxy } from '@/core/singletons';
import { AddonEnrolGuest } from './guest';

/** Lets people look into courses, with a password where there is one. */
@Injectable({ providedIn: 'root' })
export class AddonEnrolGuestHandlerService implements CoreEnrolGuestHandler {
  name = 'AddonEnrolGuest';
  type = 'guest';
  enrolmentAction = CoreEnrolAction.GUEST as const;

  async isEnabled(): Promise<boolean> {
    return true;
  }

  async getInfoIcons(courseId: number): Promise<CoreEnrolIconRecord[]> {
    // Only the first guest method of the course counts; with none there is no icon and no further
    // request.
    const [method] = await CoreEnrol.getSupportedCourseEnrolmentMethods(courseId, { type: this.type });
    if (!method) return [];
    const { passwordrequired } = await AddonEnrolGuest.getGuestEnrolmentInfo(method.id);
    return [
      passwordrequired
        ? { label: 'addon.enrol_guest.guestaccess_withpassword', icon: 'fas-key' }
        : { label: 'addon.enrol_guest.guestaccess_withoutpassword', icon: 'fas-unlock' },
    ];
  }

  async canAccess({ id }: CoreEnrolMethodRecord): Promise<CoreEnrolAccessResult> {
    const { status, passwordrequired } = await AddonEnrolGuest.getGuestEnrolmentInfo(id);
    // A password that the site cannot check is as good as a closed door: status true with a
    // password required then gives canAccess false, and requiresUserInput stays true.
    const canEnter = !passwordrequired || AddonEnrolGuest.isValidateGuestAccessPasswordAvailable();
    return { canAccess: status && canEnter, requiresUserInput: passwordrequired };
  }

  async validateAccess(method: CoreEnrolMethodRecord): Promise<boolean> {
    try {
      const { status, passwordrequired } = await AddonEnrolGuest.getGuestEnrolmentInfo(method.id);
      // Settles the cases without a dialog: a closed method gives false, an open one without a
      // password gives true.
      if (!status || !passwordrequired) return status;
      return AddonEnrolGuest.isValidateGuestAccessPasswordAvailable() && (await this.askForPassword(method));
    } catch (error) {
      // The user is told here, yet the error goes on, so callers can tell a failure from a refused
      // entry, which is false.
      void CoreDomUtils.showErrorModal(error);
      throw error;
    }
  }

  async invalidate({ id }: CoreEnrolMethodRecord): Promise<void> {
    await AddonEnrolGuest.invalidateGuestEnrolmentInfo(id);
  }

  private async askForPassword({ id, name }: CoreEnrolMethodRecord): Promise<boolean> {
    try {
      const { validated } = await CoreDomUtils.promptPassword({
        title: name,
        validator: async (password = '') => {
          const { validated, hint } = await AddonEnrolGuest.validateGuestAccessPassword(id, password);
          // The hint of the site takes precedence over the general message, which is used only for
          // a wrong password without a hint.
          return { password, validated, error: hint || (validated ? undefined : 'addon.enrol_guest.passwordinvalid') };
        },
      });
      return !!validated;
    } catch (error) {
      // Left to validateAccess, which shows it and rejects; handling it here as well would show it
      // twice.
      if (CoreUtils.isWebServiceError(error)) throw error;
      // shows nothing if the user has just closed the dialog
      void CoreDomUtils.showErrorModal(error);
      // Anything else that ends the dialog, such as closing it, simply means no access.
      return false;
    }
  }
}

export const AddonEnrolGuestHandler = makeSingletonProxy(AddonEnrolGuestHandlerService);
