import type { SiteFunctions } from '../function';
import { auth } from './auth';
import { blocks } from './blocks';
import { course } from './course';
import { courses } from './courses';
import { dashboard } from './dashboard';
import { enrol } from './enrol';
import { files } from './files';
import { filter } from './filter';
import { forum } from './forum';
import { grades } from './grades';
import { groups } from './groups';
import { mobile } from './mobile';
import { search } from './search';
import { tag } from './tag';
import { timeline } from './timeline';
import { user } from './user';
import { webservice } from './webservice';

/** All web-service functions. A feature adds its file here: one import, one line. */
export const FUNCTIONS: SiteFunctions = {
  ...auth,
  ...blocks,
  ...course,
  ...courses,
  ...dashboard,
  ...enrol,
  ...files,
  ...filter,
  ...forum,
  ...grades,
  ...groups,
  ...mobile,
  ...search,
  ...tag,
  ...timeline,
  ...user,
  ...webservice,
};
