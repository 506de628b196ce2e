import { ARCH } from './courses/drawings';
import type { SiteFiles } from './files';
import { MEDIA_AREA } from './media';
import type { SiteUser } from './users';

/** Path of a user's private files. */
export const privateArea = ({ id }: Pick<SiteUser, 'id'>): string => `/${id}/user/private/0/`;

/** How much a user can store there, in bytes. */
export const USER_QUOTA = 100 * 1024 * 1024;

/** Files that some users have from the start. */
const BELONGINGS: Record<string, Record<string, string>> = {
  student: {
    'shopping list for the model.txt': '2 m balsa, 4 mm\nwood glue\n40 cm of string\na weight of 1 kg',
    'sketch.svg': ARCH,
    'Site visit/arch from below.svg': ARCH,
    'Site visit/notes.txt': 'The mortar is younger than the stones.\nAsk why.',
    'Site visit/Measurements/span.txt': '12.4 m between the abutments',
  },
  teacher: { 'marking scheme.txt': 'Idea 40, drawing 30, reasons 30' },
};

/** Adds these files to the site. */
export function addPrivateFiles(files: SiteFiles, users: SiteUser[]): void {
  for (const user of users) {
    for (const [name, content] of Object.entries(BELONGINGS[user.username] ?? {}))
      files.add(privateArea(user) + name, content);
  }
  const student = users.find(({ username }) => username === 'student');
  const paper = files.get(`${MEDIA_AREA}keystone.pdf`);
  if (student && paper) files.add(`${privateArea(student)}keystone.pdf`, paper.content);
}
