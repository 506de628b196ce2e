/*
 * Keeps lesson passwords in the database of the site they belong to, encrypting with that site's
 * id on the way in and decrypting with the same id on the way out, while reading and removing find
 * a record by lesson id.
 */
import { Injectable } from '@angular/core';
import { CoreError } from '@/core/classes/errors/error';
import { CorePasswordCipher } from '@/core/features/course/services/password-cipher';
import { CoreSites } from '@/core/services/sites';
import { ADDON_MOD_LESSON_PASSWORD_TABLE, type AddonModLessonPasswordRecord } from '../database';

/** The passwords that sites have taken for lessons, so that one types them once. */
@Injectable({ providedIn: 'root' })
export class AddonModLessonPasswords {
  async storePassword(lessonId: number, password: string, siteId?: string): Promise<void> {
    const site = await CoreSites.getSite(siteId);
    // Encryption is awaited while the record is built, so if it fails nothing is written.
    const record: AddonModLessonPasswordRecord = {
      lessonid: lessonId,
      password: await CorePasswordCipher.encrypt(password, site.getId()),
      timemodified: Date.now(),
    };
    await site.getDb().insertRecord(ADDON_MOD_LESSON_PASSWORD_TABLE, record);
  }

  /** Rejects when there is none, or none that can still be read. */
  async getStoredPassword(lessonId: number, siteId?: string): Promise<string> {
    const site = await CoreSites.getSite(siteId);
    const record = await site
      .getDb()
      .getRecord<AddonModLessonPasswordRecord>(ADDON_MOD_LESSON_PASSWORD_TABLE, { lessonid: lessonId });
    const password = await CorePasswordCipher.decrypt(record.password, site.getId());
    // An empty result counts as unreadable. Callers get a non-empty password or a rejection, and
    // need not test for ''.
    if (!password) throw new CoreError('The key of the password is lost.');
    return password;
  }

  async removeStoredPassword(lessonId: number, siteId?: string): Promise<void> {
    await (await CoreSites.getSiteDb(siteId)).deleteRecords(ADDON_MOD_LESSON_PASSWORD_TABLE, { lessonid: lessonId });
  }
}
