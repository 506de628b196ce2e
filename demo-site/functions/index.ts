import type { SiteFunctions } from '../function';
import { assign } from './assign';
import { auth } from './auth';
import { bigbluebuttonbn } from './bigbluebuttonbn';
import { blocks } from './blocks';
import { book } from './book';
import { calendar } from './calendar';
import { choice } from './choice';
import { comments } from './comments';
import { course } from './course';
import { courses } from './courses';
import { dashboard } from './dashboard';
import { enrol } from './enrol';
import { feedback } from './feedback';
import { files } from './files';
import { filter } from './filter';
import { folder } from './folder';
import { forum } from './forum';
import { grades } from './grades';
import { groups } from './groups';
import { h5p } from './h5p';
import { h5pactivity } from './h5pactivity';
import { imscp } from './imscp';
import { insights } from './insights';
import { label } from './label';
import { lti } from './lti';
import { messages } from './messages';
import { mobile } from './mobile';
import { notifications } from './notifications';
import { page } from './page';
import { privatefiles } from './privatefiles';
import { quiz } from './quiz';
import { rating } from './rating';
import { reportbuilder } from './reportbuilder';
import { resource } from './resource';
import { search } from './search';
import { survey } from './survey';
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
  ...calendar,
  ...choice,
  ...comments,
  ...course,
  ...courses,
  ...dashboard,
  ...enrol,
  ...feedback,
  ...files,
  ...filter,
  ...folder,
  ...forum,
  ...grades,
  ...groups,
  ...h5p,
  ...h5pactivity,
  ...imscp,
  ...insights,
  ...label,
  ...lti,
  ...messages,
  ...mobile,
  ...notifications, // after the messages, whose list it shares
  ...page,
  ...privatefiles,
  ...quiz,
  ...rating,
  ...reportbuilder,
  ...resource,
  ...search,
  ...survey,
  ...tag,
  ...timeline,
  ...url,
  ...user,
  ...webservice,
};
