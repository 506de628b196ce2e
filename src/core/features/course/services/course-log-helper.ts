import { Injectable } from '@angular/core';
import { CoreWSError } from '@/core/classes/errors/ws-error';
import { invalidateStartingWith } from '@/core/classes/site/invalidate';
import { CoreNetwork } from '@/core/services/network';
import { CoreSites } from '@/core/services/sites';
import { CoreTextUtils } from '@/core/services/text-utils';
import { CoreTimeUtils } from '@/core/services/time-utils';
import { CoreUtils } from '@/core/services/utils';
import type { CoreWSExternalWarning } from '@/core/services/ws/types';
import { makeSingletonProxy } from '@/core/singletons';
import { INVALID_RESPONSE_CODE } from '@/protocol';
import { CACHE_PREFIX } from './course/cache-keys';
import { ACTIVITY_LOG_TABLE, type CoreCourseActivityLogRecord } from './database';
import { CorePasswordCipher } from './password-cipher';

type LogParams = Record<string, unknown>;

/** Logs on the site what the user views. Without a connection, the calls are stored and sent later. */
@Injectable({ providedIn: 'root' })
export class CoreCourseLogHelperProvider {
  /**
   * @param ws Name of the web-service function that logs the view.
   * @param component The component that can send the stored calls later.
   * @param componentId Id of the activity.
   */
  async log(ws: string, data: LogParams, component: string, componentId: number, siteId?: string): Promise<void> {
    const site = await CoreSites.getSite(siteId);
    const store = (): Promise<void> => this.storeOffline(ws, data, component, componentId, site.getId());
    if (!CoreNetwork.isOnline()) return store();

    try {
      await this.logOnline(ws, data, site.getId());
    } catch (error) {
      if (CoreUtils.isWebServiceError(error)) throw error;
      await store();
    }
  }

  /** As `log`. The additional parameters have no effect, but older scripts of site plugins pass them. */
  logSingle(
    ws: string,
    data: LogParams,
    component: string,
    componentId: number,
    _name?: string,
    _category?: string,
    _eventData?: object,
    siteId?: string,
  ): Promise<void> {
    return this.log(ws, data, component, componentId, siteId);
  }

  /** As `log`. The additional parameters have no effect, but older scripts of site plugins pass them. */
  logList(
    ws: string,
    data: LogParams,
    component: string,
    componentId: number,
    _category?: string,
    _eventData?: object,
    siteId?: string,
  ): Promise<void> {
    return this.log(ws, data, component, componentId, siteId);
  }

  async logOnline(ws: string, data: LogParams, siteId?: string): Promise<void> {
    const site = await CoreSites.getSite(siteId);
    const { status, warnings } = await site.write<{ status: boolean; warnings?: CoreWSExternalWarning[] }>(ws, {
      ...data,
    });
    if (status === undefined)
      throw new CoreWSError({ errorcode: INVALID_RESPONSE_CODE, message: 'Error logging data.' });
    if (!status) throw new CoreWSError(warnings?.[0] ?? { warningcode: 'errorlog', message: 'Error logging data.' });

    // the stored calls for the same view need not be sent any more
    await this.deleteWSLogs(ws, data, site.getId());
  }

  async storeOffline(
    ws: string,
    data: LogParams,
    component: string,
    componentId: number,
    siteId?: string,
  ): Promise<void> {
    const site = await CoreSites.getSite(siteId);
    const stored = await this.getLogs(component, componentId, site.getId());
    const record: CoreCourseActivityLogRecord = {
      component,
      componentid: componentId,
      ws,
      data: await serialize(data, site.getId()),
      time: CoreTimeUtils.timestamp(),
    };
    // The function and the time are the key of a record. When somebody turns pages quickly, several views have the same
    // second, so the time is raised.
    while (stored.some((other) => other.ws === ws && other.time === record.time && other.data !== record.data))
      record.time++;
    await site.getDb().insertRecord(ACTIVITY_LOG_TABLE, record);
  }

  async getAllLogs(siteId?: string): Promise<CoreCourseActivityLogRecord[]> {
    return (await CoreSites.getSiteDb(siteId)).getRecords(ACTIVITY_LOG_TABLE);
  }

  async getLogs(component: string, componentId: number, siteId?: string): Promise<CoreCourseActivityLogRecord[]> {
    return (await CoreSites.getSiteDb(siteId)).getRecords(ACTIVITY_LOG_TABLE, { component, componentid: componentId });
  }

  async deleteLogs(component: string, componentId: number, siteId?: string): Promise<void> {
    const db = await CoreSites.getSiteDb(siteId);
    await db.deleteRecords(ACTIVITY_LOG_TABLE, { component, componentid: componentId });
  }

  async deleteWSLogsByComponent(component: string, componentId: number, ws: string, siteId?: string): Promise<void> {
    const db = await CoreSites.getSiteDb(siteId);
    await db.deleteRecords(ACTIVITY_LOG_TABLE, { component, componentid: componentId, ws });
  }

  /** Deletes stored calls with the same parameters, whichever component they belong to. */
  async deleteWSLogs(ws: string, data: LogParams, siteId?: string): Promise<void> {
    const site = await CoreSites.getSite(siteId);
    await site.getDb().deleteRecords(ACTIVITY_LOG_TABLE, { ws, data: await serialize(data, site.getId()) });
  }

  /** Sends all stored calls of a site. */
  async syncSite(siteId?: string): Promise<void> {
    const site = await CoreSites.getSite(siteId);
    await this.syncLogs(await this.getAllLogs(site.getId()), site.getId());
  }

  /** Sends the stored calls of one activity. */
  async syncActivity(component: string, componentId: number, siteId?: string): Promise<void> {
    const site = await CoreSites.getSite(siteId);
    await this.syncLogs(await this.getLogs(component, componentId, site.getId()), site.getId());
  }

  private async syncLogs(logs: CoreCourseActivityLogRecord[], siteId: string): Promise<void> {
    const different = new Map(
      logs.map((log) => [JSON.stringify([log.component, log.componentid, log.ws, log.data]), log]),
    );
    let isSent = false;
    const sending = [...different.values()].map(async ({ ws, data }) => {
      // Finds the record by its stored text. If the key of a password is lost, the decrypted parameters would give
      // another text, and the call would never be deleted.
      const forget = async (): Promise<number> =>
        (await CoreSites.getSiteDb(siteId)).deleteRecords(ACTIVITY_LOG_TABLE, { ws, data });
      try {
        await this.logOnline(ws, await parse(data, siteId), siteId);
      } catch (error) {
        // A call that the site has refused would be refused each time. All other calls stay for the next sync.
        if (CoreUtils.isWebServiceError(error)) await CoreUtils.ignoreErrors(forget());
        throw error;
      }
      isSent = true;
      await forget();
    });
    try {
      await CoreUtils.allPromises(sending);
    } finally {
      if (isSent) await CoreUtils.ignoreErrors(invalidateCompletion(siteId));
    }
  }
}

export const CoreCourseLogHelper = makeSingletonProxy(CoreCourseLogHelperProvider);

/**
 * Makes the stored completion of all courses old. Views can complete activities, and people who have viewed something
 * offline should not see it as not done.
 */
async function invalidateCompletion(siteId: string): Promise<void> {
  // it isn't known to which courses the views belong
  await invalidateStartingWith(CACHE_PREFIX, siteId);
}

/** The parameters as text. Equal parameters always give the same text. */
async function serialize(params: LogParams, siteId: string): Promise<string> {
  return CoreUtils.sortAndStringify(await changePasswords(params, (text) => CorePasswordCipher.encrypt(text, siteId)));
}

async function parse(data: string, siteId: string): Promise<LogParams> {
  const params = CoreTextUtils.parseJSON<LogParams>(data, {});
  return changePasswords(params, (text) => CorePasswordCipher.decrypt(text, siteId));
}

/** Changes the passwords in the parameters. The call for a view contains one if the activity needs it. */
async function changePasswords(params: LogParams, change: (text: string) => Promise<string>): Promise<LogParams> {
  const { password, preflightdata } = params;
  const changed = { ...params };
  if (password && typeof password === 'string') changed['password'] = await change(password);
  if (Array.isArray(preflightdata)) {
    changed['preflightdata'] = await Promise.all(
      (preflightdata as { name: string; value: string }[]).map(async (entry) =>
        entry.name === 'quizpassword' && entry.value ? { ...entry, value: await change(String(entry.value)) } : entry,
      ),
    );
  }
  return changed;
}
