import { CoreFilepool } from '@/core/services/filepool';
import type { CoreFilepoolPackageEntry } from '@/core/services/filepool/database';

/**
 * Reads the stored records of downloads. All records that are requested in the same moment are read with a single
 * query.
 */
export class CoreCoursePackages {
  private readonly reads = new Map<
    string,
    { ids: Set<string>; entries: Promise<Map<string, CoreFilepoolPackageEntry>> }
  >();

  async get(siteId: string, component: string, componentId: number): Promise<CoreFilepoolPackageEntry | undefined> {
    const id = CoreFilepool.getPackageId(component, componentId);
    const read = this.reads.get(siteId) ?? this.startRead(siteId);
    read.ids.add(id);
    return (await read.entries).get(id);
  }

  private startRead(siteId: string): { ids: Set<string>; entries: Promise<Map<string, CoreFilepoolPackageEntry>> } {
    const ids = new Set<string>();
    const entries = Promise.resolve().then(() => {
      // later requests start a new query
      this.reads.delete(siteId);
      return CoreFilepool.getPackagesData(siteId, [...ids]);
    });
    const read = { ids, entries };
    this.reads.set(siteId, read);
    return read;
  }
}
