/*
 * Stores a file sent as a form in the draft area of the user whose token comes with it. All checks
 * run before the file is added, so a refused upload stores nothing, and the answer describes the
 * new file with an address of the token form.
 */
import { TOKEN_FIELD, TOKEN_FILE_PATH, UPLOAD_FILE_FIELD, type UploadedFile } from '@/protocol';
import { draftArea } from '../data/files';
import { fullName } from '../data/users';
import { answerOrRefusal, invalidParameter } from '../refusal';
import type { DemoSite } from '../site';
import { json } from './messages';

export async function answerUpload(site: DemoSite, request: Request): Promise<Response> {
  const form = await request.formData();
  return json(answerOrRefusal(() => storeUpload(site, form)));
}

function storeUpload(site: DemoSite, form: FormData): UploadedFile {
  site.checkOpen();
  const user = site.accounts.userOfToken(form.get(TOKEN_FIELD));
  const file = form.get(UPLOAD_FILE_FIELD);
  const filearea = form.get('filearea');
  if (!(file instanceof File)) throw invalidParameter('the file is missing');
  if (filearea !== 'draft') throw invalidParameter(`files go to the draft area, not to "${filearea}"`);

  // A missing, zero or unreadable number is replaced by a random one from 100000000 to 999999999.
  const itemid = Number(form.get('itemid')) || Math.floor(Math.random() * 900000000) + 100000000;
  const path = draftArea(user, itemid) + file.name;
  site.files.add(path, file);

  return {
    itemid,
    component: 'user',
    contextid: user.id,
    userid: String(user.id),
    filearea,
    filename: file.name,
    filepath: '/',
    license: 'unknown',
    author: fullName(user),
    source: '',
    filesize: file.size,
    url: site.url + TOKEN_FILE_PATH + path,
  };
}
