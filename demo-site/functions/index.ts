import type { SiteFunctions } from '../function';
import { auth } from './auth';
import { course } from './course';
import { courses } from './courses';
import { enrol } from './enrol';
import { files } from './files';
import { filter } from './filter';
import { grades } from './grades';
import { groups } from './groups';
import { mobile } from './mobile';
import { search } from './search';
import { tag } from './tag';
import { user } from './user';
import { webservice } from './webservice';

/** All web-service functions. A feature adds its file here: one import, one line. */
export const FUNCTIONS: SiteFunctions = {
  ...auth,
  ...course,
  ...courses,
  ...enrol,
  ...files,
  ...filter,
  ...grades,
  ...groups,
  ...mobile,
  ...search,
  ...tag,
  ...user,
  ...webservice,
};
