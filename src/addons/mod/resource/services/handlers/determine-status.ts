import { CoreConstants } from '@/core/constants';
import type { CoreCourseModuleData } from '@/core/features/course/types';

/**
 * A file that lies outside of the site may have changed without anybody knowing. So it can always be downloaded again.
 */
export function determineStatus({ contents, contentsinfo }: CoreCourseModuleData, status: string): string {
  const isExternal = contentsinfo ? !!contentsinfo.repositorytype : !!contents?.[0]?.isexternalfile;
  return status === CoreConstants.DOWNLOADED && isExternal ? CoreConstants.OUTDATED : status;
}
