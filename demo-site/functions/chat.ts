import type { SiteFunctions } from '../function';

export const chat: SiteFunctions = {
};
