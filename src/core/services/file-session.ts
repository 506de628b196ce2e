import { Injectable } from '@angular/core';
import type { CoreFileEntry } from '@/core/services/file-helper';
import { CoreSites } from '@/core/services/sites';
import { makeSingletonProxy } from '@/core/singletons';

/** Keeps the files that are chosen while something is being edited. They are forgotten when the app ends. */
@Injectable({ providedIn: 'root' })
export class CoreFileSessionProvider {
  /** By site, component and item. */
  protected files: Record<string, Record<string, Record<string, CoreFileEntry[]>>> = {};

  /** The list of an item: changes of it are kept. Without one, a new empty list that is not kept. */
  getFiles(component: string, id: string | number, siteId = CoreSites.getCurrentSiteId()): CoreFileEntry[] {
    return this.files[siteId]?.[component]?.[id] ?? [];
  }

  /** Keeps this very list, so that whoever holds it goes on with it. */
  setFiles(component: string, id: string | number, files: CoreFileEntry[], siteId = CoreSites.getCurrentSiteId()): void {
    this.initFileArea(component, id, siteId);
    this.files[siteId][component][id] = files;
  }

  addFile(component: string, id: string | number, file: CoreFileEntry, siteId = CoreSites.getCurrentSiteId()): void {
    this.initFileArea(component, id, siteId);
    this.files[siteId][component][id].push(file);
  }

  removeFile(component: string, id: string | number, file: CoreFileEntry, siteId?: string): void {
    this.removeFileByIndex(component, id, this.getFiles(component, id, siteId).indexOf(file), siteId);
  }

  removeFileByIndex(component: string, id: string | number, index: number, siteId?: string): void {
    if (index >= 0) this.getFiles(component, id, siteId).splice(index, 1);
  }

  /** Starts a new list; whoever holds the old one keeps its files. */
  clearFiles(component: string, id: string | number, siteId = CoreSites.getCurrentSiteId()): void {
    if (this.files[siteId]?.[component]?.[id]) this.files[siteId][component][id] = [];
  }

  protected initFileArea(component: string, id: string | number, siteId: string): void {
    const components = this.files[siteId] ??= {};
    const items = components[component] ??= {};
    items[id] ??= [];
  }
}

export const CoreFileSession = makeSingletonProxy(CoreFileSessionProvider);
