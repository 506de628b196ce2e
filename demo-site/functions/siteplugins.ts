import type { SiteFunctions } from '../function';

export const siteplugins: SiteFunctions = {
};
