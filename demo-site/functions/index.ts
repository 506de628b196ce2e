import type { SiteFunctions } from '../function';
import { assign } from './assign';
import { auth } from './auth';
import { badges } from './badges';
import { bigbluebuttonbn } from './bigbluebuttonbn';
import { blocks } from './blocks';
import { blog } from './blog';
import { book } from './book';
import { calendar } from './calendar';
import { chat } from './chat';
import { choice } from './choice';
import { comments } from './comments';
import { competency } from './competency';
import { course } from './course';
import { coursecompletion } from './coursecompletion';
import { courses } from './courses';
import { dashboard } from './dashboard';
import { data } from './data';
import { enrol } from './enrol';
import { feedback } from './feedback';
import { files } from './files';
import { filter } from './filter';
import { folder } from './folder';
import { forum } from './forum';
import { glossary } from './glossary';
import { grades } from './grades';
import { groups } from './groups';
import { h5p } from './h5p';
import { h5pactivity } from './h5pactivity';
import { imscp } from './imscp';
import { insights } from './insights';
import { label } from './label';
import { lesson } from './lesson';
import { lti } from './lti';
import { messages } from './messages';
import { mobile } from './mobile';
import { notes } from './notes';
import { notifications } from './notifications';
import { page } from './page';
import { privatefiles } from './privatefiles';
import { quiz } from './quiz';
import { rating } from './rating';
import { reportbuilder } from './reportbuilder';
import { resource } from './resource';
import { scorm } from './scorm';
import { search } from './search';
import { siteplugins } from './siteplugins';
import { survey } from './survey';
import { tag } from './tag';
import { timeline } from './timeline';
import { url } from './url';
import { user } from './user';
import { webservice } from './webservice';
import { wiki } from './wiki';
import { workshop } from './workshop';

/** All web service functions. New features import their file above and add one line here. */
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
  // must come after the messages, as it replaces a function that has the same name
  ...notifications,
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
  ...data,
  ...lesson,
  ...workshop,
  ...scorm,
  ...glossary,
  ...wiki,
  ...chat,
  ...competency,
  ...coursecompletion,
  ...badges,
  ...notes,
  ...blog,
  ...siteplugins,
};
