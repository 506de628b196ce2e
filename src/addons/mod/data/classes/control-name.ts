/** Name of a field's control in the form. The site uses the same names for searching. */
export const controlName = ({ id }: { id: number }, suffix = ''): string => `f_${id}${suffix && `_${suffix}`}`;
