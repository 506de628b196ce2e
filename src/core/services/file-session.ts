import { Injectable } from '@angular/core';
import type { CoreFileEntry } from '@/core/services/file-helper';
import { CoreSites } from '@/core/services/sites';
import { makeSingletonProxy } from '@/core/singletons';

/** Stores the chosen files while something is being edited. They are lost when the app is closed. */
@Injectable({ providedIn: 'root' })
export class CoreFileSessionProvider {
  /** By site, component and item. */
  protected files: Record<string, Record<string, Record<string, CoreFileEntry[]>>> = {};

  /**
   * The list of an item. If it was set before, changes of the answered list are kept. Otherwise, this is a new empty
   * list that isn't stored.
   */
  getFiles(component: string, id: string | number, siteId = CoreSites.getCurrentSiteId()): CoreFileEntry[] {
    return this.files[siteId]?.[component]?.[id] ?? [];
  }

  /** Stores this list, and no copy, so that later changes of it are kept. */
  setFiles(
    component: string,
    id: string | number,
    files: CoreFileEntry[],
    siteId = CoreSites.getCurrentSiteId(),
  ): void {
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

  /** Replaces the list by an empty one. The old list itself doesn't change. */
  clearFiles(component: string, id: string | number, siteId = CoreSites.getCurrentSiteId()): void {
    if (this.files[siteId]?.[component]?.[id]) this.files[siteId][component][id] = [];
  }

  protected initFileArea(component: string, id: string | number, siteId: string): void {
    const components = (this.files[siteId] ??= {});
    const items = (components[component] ??= {});
    items[id] ??= [];
  }
}

export const CoreFileSession = makeSingletonProxy(CoreFileSessionProvider);
