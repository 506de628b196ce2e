import { teaches } from '../course-access';
import { form, type Page } from '../pages/page';
import { allocate, workAt } from './work';
import { ASSESSMENT, changeWorkshop, workshopsOf } from './workshops';

/** The page on which teachers switch the phase of a workshop. The app only has a link to it. */
export const switchPhase: Page = ({ site, url, user, form: sent }) => {
  const cmid = Number(url.searchParams.get('cmid'));
  const phase = Number(url.searchParams.get('phase'));
  const { course, module } = site.module(cmid);
  const workshop = workshopsOf(site, course).find((candidate) => candidate.cmid === cmid);
  if (!workshop || !user || !teaches(user, course))
    return { title: module.name, body: '<p class="alert">Only teachers can switch the phase.</p>' };
  if (!sent)
    return {
      title: module.name,
      body: `<p>You are about to switch the workshop to another phase.</p>${form('', 'Continue')}`,
    };

  const { submissions, assessments } = workAt(site, workshop);
  changeWorkshop(site, cmid, { phase });
  // on this site, the submissions are assigned to reviewers automatically
  if (phase >= ASSESSMENT && !assessments.length) allocate(site, submissions);
  return { title: module.name, body: '<p class="alert">The workshop is in its new phase now.</p>' };
};
