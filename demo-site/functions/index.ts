import type { SiteFunctions } from '../function';
import { auth } from './auth';
import { course } from './course';
import { files } from './files';
import { groups } from './groups';
import { mobile } from './mobile';
import { user } from './user';
import { webservice } from './webservice';

/** All web-service functions. A feature adds its file here: one import, one line. */
export const FUNCTIONS: SiteFunctions = {
  ...auth,
  ...course,
  ...files,
  ...groups,
  ...mobile,
  ...user,
  ...webservice,
};
