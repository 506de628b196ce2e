/** All tags by name, with the ids of the course modules that have them. */
export const TAGS: Record<string, number[]> = {
  'C#': [213],
  'R&D': [211, 212, 213, 214, 215, 221],
  Stone: [221],
};
