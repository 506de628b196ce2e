import type { AddonModWorkshopPhaseData } from '../types';

/** Tasks that only the site's own page of the workshop offers. */
const TASKS_ON_SITE = ['examples', 'prepareexamples'];

/** Some tasks come without the address at which they can be done. */
export function addTaskLinks({ tasks }: AddonModWorkshopPhaseData, workshopUrl?: string): void {
  for (const task of tasks) {
    if (!task.link && TASKS_ON_SITE.includes(task.code)) task.link = workshopUrl;
  }
}
