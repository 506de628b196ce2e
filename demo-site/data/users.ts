export interface SiteUser {
  id: number;
  username: string;
  password: string;
  firstname: string;
  lastname: string;
  email: string;
  city: string;
  country: string;
  /** Error code with which the site refuses to let the user log in. */
  loginProblem?: string;
  /** Error code with which the site refuses most calls, until the user has solved the problem. */
  sessionProblem?: string;
  isAdmin?: boolean;
  /** Whether the user has no picture, so that the site shows a default one. */
  hasNoPicture?: boolean;
  wantsNoNotifications?: boolean;
  /** File name of the user's picture. */
  pictureFile?: string;
  /** Grows with each new picture, so that the app doesn't show an old one. */
  pictureRevision?: number;
}

export const fullName = ({ firstname, lastname }: SiteUser): string => `${firstname} ${lastname}`;

const CLASS_NAMES = [
  'Aino Virtanen',
  'Bilal Aziz',
  "Chiara D'Amico",
  'Dmitri Orlov',
  'Elif Kaya',
  'Farah Nasser',
  'Gustavo Reis',
  'Hana Novák',
  'Idris Bello',
  'Jun Park',
  "Keira O'Brien",
  'Luca Moretti',
  'Maja Kowalska',
  'Nikhil Rao',
  'Oona Laine',
  'Pablo Vega',
  'Quynh Tran',
  'Rosa Ibarra',
  'Sven Dahl',
  'Tariq Mansour',
  'Ulla Berg',
  'Viktor Horvat',
  'Wanjiru Kamau',
  'Xenia Popa',
  'Yusuf Demir',
  'Zoë Mlynář',
  'Amara Diallo',
  'Benoît Girard',
  'Carmen Ruiz',
  'Dara Sok',
];
const usernameOf = (name: string): string => name.split(' ')[0].toLowerCase().normalize('NFD').replace(/\W/g, '');

/** The user names of a class with thirty students. */
export const CLASS: readonly string[] = CLASS_NAMES.map(usernameOf);

/** All users have the password "quince". */
export function users(): SiteUser[] {
  return PEOPLE.map((person, index) => ({
    // the id 1 belongs to the guest user
    id: index + 2,
    password: 'quince',
    email: `${person.username}@demo.example`,
    city: 'Lisbon',
    country: 'PT',
    ...person,
  }));
}

const PEOPLE: (Pick<SiteUser, 'username' | 'firstname' | 'lastname'> & Partial<SiteUser>)[] = [
  { username: 'admin', firstname: 'Noor', lastname: 'Haddad', isAdmin: true },
  { username: 'student', firstname: 'Ada', lastname: 'Marsh' },
  { username: 'teacher', firstname: 'Tomás', lastname: 'Ribeiro' },
  { username: 'mei', firstname: 'Mei', lastname: 'Lin', city: 'Taipei', country: 'TW' },
  { username: 'samuel', firstname: 'Samuel', lastname: 'Okafor', city: 'Lagos', country: 'NG', hasNoPicture: true },
  { username: 'lena', firstname: 'Lena', lastname: 'Vogel', city: 'Leipzig', country: 'DE' },

  // users with a problem that they have to solve before they can use the site
  { username: 'policy', firstname: 'Paula', lastname: 'Policy', sessionProblem: 'sitepolicynotagreed' },
  { username: 'newpassword', firstname: 'Nils', lastname: 'Newpass', sessionProblem: 'forcepasswordchangenotice' },
  { username: 'incomplete', firstname: 'Inés', lastname: 'Partida', sessionProblem: 'usernotfullysetup' },
  { username: 'unconfirmed', firstname: 'Uma', lastname: 'Waiting', loginProblem: 'usernotconfirmed' },
  { username: 'oldpassword', firstname: 'Otis', lastname: 'Oldpass', loginProblem: 'forcepasswordchangenotice' },
  { username: 'standardapp', firstname: 'Stella', lastname: 'Standard', loginProblem: 'connecttokestroapp' },
  { username: 'otherapp', firstname: 'Otto', lastname: 'Elsewhere', loginProblem: 'connecttofernwickapp' },
  { username: 'notallowed', firstname: 'Nora', lastname: 'Closed', loginProblem: 'requirecorrectaccess' },

  { username: 'busy', firstname: 'Bea', lastname: 'Sørensen', city: 'Aarhus', country: 'DK' }, // enrolled in 60 courses

  ...CLASS_NAMES.map((name) => ({
    username: usernameOf(name),
    firstname: name.split(' ')[0],
    lastname: name.split(' ')[1],
    hasNoPicture: true,
  })),

  { username: 'noa', firstname: 'Noa', lastname: 'Levi' }, // for tests without a connection
];
