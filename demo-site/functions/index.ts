import type { SiteFunctions } from '../function';
import { assign } from './assign';
import { auth } from './auth';
import { bigbluebuttonbn } from './bigbluebuttonbn';
import { blocks } from './blocks';
import { book } from './book';
import { comments } from './comments';
import { course } from './course';
import { courses } from './courses';
import { dashboard } from './dashboard';
import { enrol } from './enrol';
import { files } from './files';
import { filter } from './filter';
import { folder } from './folder';
import { forum } from './forum';
import { grades } from './grades';
import { groups } from './groups';
import { imscp } from './imscp';
import { label } from './label';
import { lti } from './lti';
import { mobile } from './mobile';
import { page } from './page';
import { quiz } from './quiz';
import { rating } from './rating';
import { resource } from './resource';
import { search } from './search';
import { tag } from './tag';
import { timeline } from './timeline';
import { url } from './url';
import { user } from './user';
import { webservice } from './webservice';

/** All web-service functions. A feature adds its file here: one import, one line. */
export const FUNCTIONS: SiteFunctions = {
  ...assign,
  ...auth,
  ...bigbluebuttonbn,
  ...blocks,
  ...book,
  ...comments,
  ...course,
  ...courses,
  ...dashboard,
  ...enrol,
  ...files,
  ...filter,
  ...folder,
  ...forum,
  ...grades,
  ...groups,
  ...imscp,
  ...label,
  ...lti,
  ...mobile,
  ...page,
  ...quiz,
  ...rating,
  ...resource,
  ...search,
  ...tag,
  ...timeline,
  ...url,
  ...user,
  ...webservice,
};
