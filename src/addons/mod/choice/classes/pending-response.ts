import type { AddonModChoiceOfflineResponse } from '../services/database';
import type { AddonModChoiceOption } from '../types';

/** Answers the options as they will be once the site has the answer that waits on the device. */
export function addPendingResponse(
  options: AddonModChoiceOption[],
  { deleting, responses }: Pick<AddonModChoiceOfflineResponse, 'deleting' | 'responses'>,
): AddonModChoiceOption[] {
  const isTakenBack = ({ id }: AddonModChoiceOption): boolean =>
    !deleting || !responses.length || responses.includes(id);
  return options
    .map((option) => {
      const isChosen = !deleting && responses.includes(option.id);
      const checked = isChosen || (option.checked && !isTakenBack(option));
      return { ...option, checked, countanswers: option.countanswers + Number(checked) - Number(option.checked) };
    })
    .sort((a, b) => a.id - b.id);
}
