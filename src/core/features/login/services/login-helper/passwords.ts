import { Injectable } from '@angular/core';
import type { CoreSitePublicConfig } from '@/core/classes/site/types';
import { CoreConstants } from '@/core/constants';
import { CoreConfig } from '@/core/services/config';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreUtils } from '@/core/services/utils';
import { CoreWS } from '@/core/services/ws';
import { CoreLogger } from '@/core/singletons/logger';
import { CorePath } from '@/core/singletons/path';
import type { CoreLoginPasswordResetResponse } from '../../types';

/** Configuration key: the times at which people have last asked for a new password, by site. */
const PASSWORD_RESETS = 'password-resets';

type PasswordResets = Record<string, number>;

/** Helps people who forgot their password. */
@Injectable({ providedIn: 'root' })
export class CoreLoginPasswords {
  private readonly logger = CoreLogger.getInstance('CoreLoginHelper');

  initialize(): void {
    this.cleanUpPasswordResets().catch((error) => this.logger.error('Error cleaning up password resets', error));
  }

  async forgottenPasswordClicked(siteUrl: string, username: string, siteConfig?: CoreSitePublicConfig): Promise<void> {
    if (siteConfig?.forgottenpasswordurl) {
      CoreUtils.openInApp(siteConfig.forgottenpasswordurl);
      return;
    }

    const loading = await CoreDomUtils.showModalLoading();
    try {
      if (await this.canRequestPasswordReset(siteUrl)) {
        await CoreNavigator.navigate('/login/forgottenpassword', { params: { siteUrl, siteConfig, username } });
      } else {
        this.openForgottenPassword(siteUrl);
      }
    } finally {
      await loading.dismiss();
    }
  }

  async canRequestPasswordReset(siteUrl: string): Promise<boolean> {
    try {
      await this.requestPasswordReset(siteUrl);
      return true;
    } catch (error) {
      // This call has no user name. A site that supports the function only complains about that, while other sites
      // don't know the function or don't answer.
      const { available, errorcode } = error as { available?: number; errorcode?: string };
      return available === 1 || (!!errorcode && errorcode !== 'invalidrecord');
    }
  }

  requestPasswordReset(siteUrl: string, username?: string, email?: string): Promise<CoreLoginPasswordResetResponse> {
    const params = { ...(username && { username }), ...(email && { email }) };
    return CoreWS.callAjax('core_auth_request_password_reset', params, { siteUrl });
  }

  openForgottenPassword(siteUrl: string): void {
    CoreUtils.openInApp(CorePath.concatenatePaths(siteUrl, '/login/forgot_password.php'));
  }

  /** Stores that the user has just asked for a new password. */
  async passwordResetRequested(siteUrl: string): Promise<void> {
    await this.storePasswordResets({ ...(await this.getPasswordResets()), [siteUrl]: Date.now() });
  }

  /** Whether the user has asked for a new password in the last hour. */
  async wasPasswordResetRequestedRecently(siteUrl: string): Promise<boolean> {
    return isRecent((await this.getPasswordResets())[siteUrl]);
  }

  async cleanUpPasswordResets(): Promise<void> {
    const resets = Object.entries(await this.getPasswordResets());
    if (resets.length) await this.storePasswordResets(Object.fromEntries(resets.filter(([, time]) => isRecent(time))));
  }

  private async getPasswordResets(): Promise<PasswordResets> {
    return JSON.parse(await CoreConfig.get<string>(PASSWORD_RESETS, '{}')) as PasswordResets;
  }

  private async storePasswordResets(resets: PasswordResets): Promise<void> {
    if (Object.keys(resets).length) await CoreConfig.set(PASSWORD_RESETS, JSON.stringify(resets));
    else await CoreConfig.delete(PASSWORD_RESETS);
  }
}

function isRecent(time?: number): boolean {
  return !!time && time > Date.now() - CoreConstants.MILLISECONDS_HOUR;
}
