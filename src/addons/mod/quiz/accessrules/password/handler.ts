/*
 * Keeps quiz passwords encrypted in the database of the site and uses them in place of a question
 * to the user. A readable record means that no preflight check is required, and its password is
 * filled into the preflight data. A check that passes stores the password that was used, and one
 * that fails deletes the record, so the next check asks again.
 */
import { Injectable, type Type } from '@angular/core';
import { CoreError } from '@/core/classes/errors/error';
import { CorePasswordCipher } from '@/core/features/course/services/password-cipher';
import { CoreSites } from '@/core/services/sites';
import { makeSingletonProxy } from '@/core/singletons';
import { ADDON_MOD_QUIZ_PASSWORDS_TABLE, type AddonModQuizPasswordRecord } from '../../services/database';
import type { AddonModQuizAttemptWSData, AddonModQuizPreflightData, AddonModQuizQuizWSData } from '../../types';
import { AddonModQuizAccessRuleBaseHandler } from '../base-handler';

/**
 * Must equal the name of the control that the password component adds to the form, or typed
 * passwords are neither found nor stored.
 */
const FIELD = 'quizpassword';

/** The quiz has a password. The device remembers it, so that one types it once. */
@Injectable({ providedIn: 'root' })
export class AddonModQuizAccessPasswordHandlerService extends AddonModQuizAccessRuleBaseHandler {
  name = 'AddonModQuizAccessPassword';
  ruleName = 'quizaccess_password';

  /**
   * The stored record, with the password as it was typed. Rejects when there is none, or when it can't be read any
   * more.
   */
  async getPasswordEntry(quizId: number, siteId?: string): Promise<AddonModQuizPasswordRecord> {
    const site = await CoreSites.getSite(siteId);
    const record = await site
      .getDb()
      .getRecord<AddonModQuizPasswordRecord>(ADDON_MOD_QUIZ_PASSWORDS_TABLE, { id: quizId });
    const password = await CorePasswordCipher.decrypt(record.password, site.getId());
    // An empty result is either an empty password or one that could not be decrypted. Comparing
    // the stored text with a new encryption of the empty string tells them apart, which relies on
    // the cipher giving the same output for the same input and site.
    if (!password && record.password && record.password !== (await CorePasswordCipher.encrypt('', site.getId()))) {
      throw new CoreError('The key of the password is lost.');
    }
    return { ...record, password };
  }

  async storePassword(quizId: number, password: string, siteId?: string): Promise<void> {
    const site = await CoreSites.getSite(siteId);
    const record: AddonModQuizPasswordRecord = {
      id: quizId,
      password: await CorePasswordCipher.encrypt(password, site.getId()),
      timemodified: Date.now(),
    };
    await site.getDb().insertRecord(ADDON_MOD_QUIZ_PASSWORDS_TABLE, record);
  }

  async removePassword(quizId: number, siteId?: string): Promise<void> {
    await (await CoreSites.getSiteDb(siteId)).deleteRecords(ADDON_MOD_QUIZ_PASSWORDS_TABLE, { id: quizId });
  }

  override async isPreflightCheckRequired(
    { id }: AddonModQuizQuizWSData,
    _attempt?: AddonModQuizAttemptWSData,
    _prefetch?: boolean,
    siteId?: string,
  ): Promise<boolean> {
    // A missing record and an unreadable one both reject, and both lead to asking the user.
    return this.getPasswordEntry(id, siteId).then(
      () => false,
      () => true,
    );
  }

  async getFixedPreflightData(
    { id }: AddonModQuizQuizWSData,
    preflightData: AddonModQuizPreflightData,
    _attempt?: AddonModQuizAttemptWSData,
    _prefetch?: boolean,
    siteId?: string,
  ): Promise<void> {
    if (FIELD in preflightData) return; // what the user has just typed
    // Without a usable record the field stays absent, so nothing gets stored later on its account.
    const entry = await this.getPasswordEntry(id, siteId).catch(() => undefined);
    if (entry) preflightData[FIELD] = entry.password;
  }

  async getPreflightComponent(): Promise<Type<unknown>> {
    return (await import('../components.module')).AddonModQuizAccessPasswordComponent;
  }

  async notifyPreflightCheckPassed(
    { id }: AddonModQuizQuizWSData,
    _attempt: AddonModQuizAttemptWSData | undefined,
    preflightData: AddonModQuizPreflightData,
    _prefetch?: boolean,
    siteId?: string,
  ): Promise<void> {
    // The test for the field matters: without it, a missing password would be stored as the text
    // "undefined".
    if (FIELD in preflightData) await this.storePassword(id, String(preflightData[FIELD]), siteId);
  }

  async notifyPreflightCheckFailed(
    { id }: AddonModQuizQuizWSData,
    _attempt: AddonModQuizAttemptWSData | undefined,
    _preflightData: AddonModQuizPreflightData,
    _prefetch?: boolean,
    siteId?: string,
  ): Promise<void> {
    await this.removePassword(id, siteId);
  }
}

export const AddonModQuizAccessPasswordHandler = makeSingletonProxy(AddonModQuizAccessPasswordHandlerService);
