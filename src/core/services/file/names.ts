/** Answers the name if it isn't a key of `used` (in lower case). Otherwise, a similar one that is free. */
export function freeName(used: Record<string, unknown>, name: string): string {
  const dot = name.lastIndexOf('.');
  const [start, end] = dot > 0 ? [name.slice(0, dot), name.slice(dot)] : [name, ''];
  let free = name;
  for (let count = 1; free.toLowerCase() in used; count++) free = `${start}(${count})${end}`;
  return free;
}
