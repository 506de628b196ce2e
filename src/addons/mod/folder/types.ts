import type { CoreCourseModuleContentFile } from '@/core/features/course/types';
import type { CoreWSFile } from '@/core/services/file-helper';

/** A folder in the answer of "mod_folder_get_folders_by_courses". */
export interface AddonModFolderFolder {
  id: number;
  coursemodule: number;
  course: number;
  name: string;
  intro: string;
  introfiles?: CoreWSFile[];
}

/** What lies in a folder. */
export interface AddonModFolderTreeNode {
  folders: AddonModFolderSubfolder[];
  files: CoreCourseModuleContentFile[];
}

export interface AddonModFolderSubfolder extends AddonModFolderTreeNode {
  /** Its own name. */
  filename: string;
  /** Its place in the activity, as "/maps/north/". */
  filepath: string;
}
