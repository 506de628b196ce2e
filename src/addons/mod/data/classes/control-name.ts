/** Name of a field's control in a form, which is also the name by which it is searched for. */
export const controlName = ({ id }: { id: number }, suffix = ''): string => `f_${id}${suffix && `_${suffix}`}`;
