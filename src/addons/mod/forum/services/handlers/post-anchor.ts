/** The post that an address of a discussion points at: 7 in "discuss.php?d=3#p7". */
export function postIdOf(url: string): number | undefined {
  const id = /#p(\d+)$/.exec(url)?.[1];
  return id ? Number(id) : undefined;
}
