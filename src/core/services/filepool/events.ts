/*
 * Tells listeners what happens to a file. Each notification builds its data and passes through one
 * private method, which triggers an event for the file itself and then one for each component
 * linked to it.
 */
import { Injectable } from '@angular/core';
import { Zone } from '@/core/singletons';
import { CoreEvents } from '@/core/singletons/events';
import {
  type CoreFilepoolComponentLink,
  CoreFilepoolFileAction,
  type CoreFilepoolFileEventData,
  type CoreFilepoolFileEventName,
} from './types';

/** Triggers events when something happens to files. */
@Injectable({ providedIn: 'root' })
export class CoreFilepoolEvents {
  /**
   * Contains the site, because the same file id can occur in several sites. Listeners need this
   * exact name to hear about a file.
   */
  getFileEventName(siteId: string, fileId: string): CoreFilepoolFileEventName {
    return `CoreFilepoolFile:${siteId}:${fileId}`;
  }

  /**
   * DOWNLOAD stands for a finished attempt, whether it worked or not, so the action alone is not
   * enough. A failed attempt and DOWNLOADING both give false.
   */
  isFileEventDownloadedOrDeleted({ action, success }: Pick<CoreFilepoolFileEventData, 'action' | 'success'>): boolean {
    return (
      action === CoreFilepoolFileAction.DELETED || (action === CoreFilepoolFileAction.DOWNLOAD && success === true)
    );
  }

  notifyFileDownloading(siteId: string, fileId: string, links: CoreFilepoolComponentLink[] = []): void {
    this.notify(siteId, { fileId, action: CoreFilepoolFileAction.DOWNLOADING }, links);
  }

  notifyFileDownloaded(siteId: string, fileId: string, links: CoreFilepoolComponentLink[] = []): void {
    this.notify(siteId, { fileId, action: CoreFilepoolFileAction.DOWNLOAD, success: true }, links);
  }

  /**
   * Uses the same action as a completed download; only the success flag differs.
   */
  notifyFileDownloadError(siteId: string, fileId: string, links: CoreFilepoolComponentLink[] = []): void {
    this.notify(siteId, { fileId, action: CoreFilepoolFileAction.DOWNLOAD, success: false }, links);
  }

  notifyFileDeleted(siteId: string, fileId: string, links: CoreFilepoolComponentLink[] = []): void {
    this.notify(siteId, { fileId, action: CoreFilepoolFileAction.DELETED }, links);
  }

  notifyFileOutdated(siteId: string, fileId: string, links: CoreFilepoolComponentLink[] = []): void {
    this.notify(siteId, { fileId, action: CoreFilepoolFileAction.OUTDATED }, links);
  }

  private notify(siteId: string, data: CoreFilepoolFileEventData, links: CoreFilepoolComponentLink[]): void {
    // The queue runs outside of the zone, but the listeners change pages.
    Zone.run(() => {
      // Every event gets its own copy, so a listener that changes the data doesn't affect the next
      // one. Without links, this is the only event.
      CoreEvents.trigger(this.getFileEventName(siteId, data.fileId), { ...data });
      for (const { component, componentId } of links) {
        CoreEvents.trigger(CoreEvents.COMPONENT_FILE_ACTION, { ...data, component, componentId }, siteId);
      }
    });
  }
}
