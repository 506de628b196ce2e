/*
 * Provides 2000 users without storing their records: only the user names exist as a list, and a
 * full record is computed on each lookup from the position in it.
 */
import type { SiteUser } from './users';

/**
 * The 41 first names and 49 last names have no common factor, so pairs repeat only after 2009
 * users and all 2000 full names differ. Index 41 is Abena again, but now Pinto.
 */
const FIRST_NAMES = [
  'Abena', 'Björn', 'Catarina', 'Deniz', 'Emeka', 'Freya', 'Giulia', 'Haruto', 'Ilse', 'Joaquim', 'Kofi', 'Leïla', 'Mihai', 'Nadia', 'Oskar', 'Priya', 'Rafael',
  'Sanna', 'Teodor', 'Uche', 'Vera', 'Wei', 'Ximena', 'Yara', 'Zoltán', 'Anouk', 'Bruno', 'Chidi', 'Dalia', 'Emil', 'Fumiko', 'Goran', 'Hugo', 'Inês', 'Jamal',
  'Klára', 'Linnea', 'Marek', 'Noa', 'Otto', 'Paloma',
];
const LAST_NAMES = [
  'Abara', 'Bergström', 'Costa', 'Dvořák', 'Eriksen', 'Farkas', 'García', 'Haas', 'Ito', 'Jovanović', 'Kone', 'Lindqvist', 'Mendes', 'Nakamura', 'Olsen', 'Petrov',
  'Qureshi', 'Rossi', 'Silva', 'Takács', 'Ueda', 'Vieira', 'Weber', 'Xu', 'Yılmaz', 'Zieliński', 'Adeyemi', 'Bakker', 'Chaves', 'Duarte', 'Engel', 'Fischer',
  'Gomes', 'Horák', 'Ivanov', 'Jansen', 'Kaur', 'Lopes', 'Mbeki', 'Novak', 'Okoye', 'Pinto', 'Ramos', 'Sato', 'Tóth', 'Urban', 'Varga', 'Wójcik', 'Zhou',
];
const FIRST_ID = 10000;

/** User names of a very large class. These users only appear in lists. They never log in or write messages. */
export const CROWD = Array.from({ length: 2000 }, (_, index) => `crowd${index + 1}`);

export function crowdMember(idOrName: number | string): SiteUser | undefined {
  // Id 10004 and name "crowd5" both give index 4. A name of another form gives NaN.
  const index = typeof idOrName === 'number' ? idOrName - FIRST_ID : Number(/^crowd(\d+)$/.exec(idOrName)?.[1]) - 1;
  // Rejects NaN, negative, fractional and too large indexes alike, as none is a key of the array.
  if (!(index in CROWD)) return undefined;
  return {
    id: FIRST_ID + index, username: CROWD[index], password: '', loginProblem: 'usernotconfirmed', hasNoPicture: true,
    firstname: FIRST_NAMES[index % FIRST_NAMES.length], lastname: LAST_NAMES[index % LAST_NAMES.length],
    email: `${CROWD[index]}@demo.example`, city: 'Lisbon', country: 'PT',
  };
}
