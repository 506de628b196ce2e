import type { SiteFunctions } from '../function';

export const lesson: SiteFunctions = {
};
