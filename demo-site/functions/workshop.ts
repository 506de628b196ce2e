import type { SiteFunctions } from '../function';

export const workshop: SiteFunctions = {
};
