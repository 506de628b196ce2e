import type { SiteFunctions } from '../function';

export const coursecompletion: SiteFunctions = {
};
