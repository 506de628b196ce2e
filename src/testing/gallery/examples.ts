import { basicsExamples } from './basics';
import { contentExamples } from './content';
import { deviceExamples } from './device';
import { dialogsExamples } from './dialogs';
import { editorExamples } from './editor';
import type { GalleryExample } from './example';
import { filesExamples } from './files';
import { formExamples } from './forms';
import { listsExamples } from './lists';
import { loadingExamples } from './loading';
import { overlayExamples } from './overlays';
import { pagesExamples } from './pages';
import { richtextExamples } from './richtext';
import { rowsExamples } from './rows';
import { statusExamples } from './status';
import { storageExamples } from './storage';
import { tabsExamples } from './tabs';
import { textsExamples } from './texts';
import { usersExamples } from './users';

/** The pages of the gallery by name. For example, `#basics` in the address opens the first one. */
export const GALLERY: Record<string, GalleryExample[]> = {
  basics: basicsExamples,
  content: contentExamples,
  device: deviceExamples,
  dialogs: dialogsExamples,
  editor: editorExamples,
  files: filesExamples,
  forms: formExamples,
  lists: listsExamples,
  loading: loadingExamples,
  overlays: overlayExamples,
  pages: pagesExamples,
  richtext: richtextExamples,
  rows: rowsExamples,
  status: statusExamples,
  storage: storageExamples,
  tabs: tabsExamples,
  texts: textsExamples,
  users: usersExamples,
};
