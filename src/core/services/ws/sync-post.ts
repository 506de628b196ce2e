import { InjectionToken } from '@angular/core';

/** Posts form fields, and holds everything up until the answer is there. Throws when none comes. */
export type SyncPost = (url: string, fields: string) => string;

/** Only for scripts of learning packages, which can't wait. */
export const SYNC_POST = new InjectionToken<SyncPost>('SYNC_POST', {
  providedIn: 'root',
  factory: () => (url, fields) => {
    const request = new XMLHttpRequest();
    request.open('POST', url, false);
    request.setRequestHeader('Content-Type', 'application/x-www-form-urlencoded;charset=UTF-8');
    request.send(fields);
    if (request.status < 200 || request.status > 299) throw new Error(`HTTP ${request.status}`);
    return request.responseText;
  },
});
