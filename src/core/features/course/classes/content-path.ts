import type { CoreCourseModuleContentFile } from '../types';

/** Where a file lies among the contents of its activity, as "pictures/bridge.png". */
export const getContentPath = ({ filepath, filename }: Pick<CoreCourseModuleContentFile, 'filepath' | 'filename'>): string =>
  `${filepath ?? ''}${filename}`.replace(/^\//, '');
