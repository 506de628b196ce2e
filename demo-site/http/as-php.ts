/** Members for which sites declare no type of number. There, PHP answers the text that its database gives. */
const TEXTS = /^(value|level|hidden|locked|completed|isonline|dimensionid|param\d)$/;

/** Writes an answer as PHP does. It can't tell an empty object from an empty list, and `null` is what a site lacks. */
export const asPhp = (answer: unknown): string =>
  JSON.stringify(answer, (name, value: unknown) => {
    if (value === undefined) return null;
    if (typeof value === 'number' && TEXTS.test(name)) return String(value);
    return typeof value === 'object' && value !== null && !Object.keys(value).length ? [] : value;
  });
