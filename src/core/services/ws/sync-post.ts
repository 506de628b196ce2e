import { InjectionToken } from '@angular/core';

/** Sends form fields, and blocks the app until the answer has come. Throws when there is none. */
export type SyncPost = (url: string, fields: string) => string;

/** Only used for scripts of learning packages (SCORM), which can't wait for a promise. */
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
