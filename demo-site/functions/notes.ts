import type { SiteFunctions } from '../function';

export const notes: SiteFunctions = {
};
