import type { SiteFunctions } from '../function';

export const glossary: SiteFunctions = {
};
