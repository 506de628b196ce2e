import type { CoreCourseModuleContentFile } from '../types';

/** The path of a file among the contents of its activity, such as "pictures/bridge.png". */
export const getContentPath = ({
  filepath,
  filename,
}: Pick<CoreCourseModuleContentFile, 'filepath' | 'filename'>): string =>
  `${filepath ?? ''}${filename}`.replace(/^\//, '');
