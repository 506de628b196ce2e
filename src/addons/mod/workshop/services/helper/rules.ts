/*
 * Decides from a workshop's settings, the user's access and the tasks of a phase whether somebody
 * may hand in or assess, with no state and no requests.
 */
import { AddonModWorkshopExampleMode as ExampleMode, AddonModWorkshopPhase } from '../../constants';
import type { AddonModWorkshopAccess, AddonModWorkshopPhaseTask, AddonModWorkshopWorkshop } from '../../types';

export function getTask(tasks: AddonModWorkshopPhaseTask[], code: string): AddonModWorkshopPhaseTask | undefined {
  return tasks.find((task) => task.code === code);
}

/** Also when there is no such task. */
export function isTaskDone(tasks: AddonModWorkshopPhaseTask[], code: string): boolean {
  const task = getTask(tasks, code);
  return !task || !!task.completed;
}

/** @param tasks Those of the phase in which people hand in. */
export function canSubmit(
  workshop: AddonModWorkshopWorkshop,
  access: AddonModWorkshopAccess,
  tasks: AddonModWorkshopPhaseTask[],
): boolean {
  const { useexamples, examplesmode, phase } = workshop;
  const hasToPractise = !!useexamples && examplesmode === ExampleMode.EXAMPLES_BEFORE_SUBMISSION;
  // A missing task counts as done, so a workshop that wants practice first but lists no `examples`
  // task holds nobody back.
  const hasPractised = access.canmanageexamples || isTaskDone(tasks, 'examples');
  return phase > AddonModWorkshopPhase.PHASE_SETUP && !!access.cansubmit && (!hasToPractise || hasPractised);
}

export function canAssess(
  { useexamples, examplesmode }: AddonModWorkshopWorkshop,
  { canmanageexamples }: AddonModWorkshopAccess,
): boolean {
  // Unlike in `canSubmit`, finished tasks don't count here: while examples come before assessment,
  // only somebody who can manage examples gets true.
  return !useexamples || examplesmode !== ExampleMode.EXAMPLES_BEFORE_ASSESSMENT || !!canmanageexamples;
}
