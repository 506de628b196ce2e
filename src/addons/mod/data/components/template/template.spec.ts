/*
 * Tests the template component in a real document with a logged-in demo site. Each test passes a
 * text with placeholders and some data to `show`, waits until the components have appeared, and
 * may then change the data through the returned `set`. Waiting is needed because the component
 * inserts its elements asynchronously.
 */
import { TestBed } from '@angular/core/testing';
import { FormRecord } from '@angular/forms';
import { expect, test, vi } from 'vitest';
import { useLoggedInSite } from '@/testing/demo-site';
import { writePlaceholder } from '../../classes/templates/placeholders';
import type { AddonModDataTemplateData } from '../../classes/templates/template-data';
import { AddonModDataRenderMode } from '../../constants';
import type { AddonModDataEntryContent, AddonModDataEntryRecord, AddonModDataFieldRecord } from '../../types';
// without this import, the components in the templates would not be found
import '../components-compile.module';
import { AddonModDataTemplateComponent } from './template';

/**
 * The id 3 recurs as the key in `contents` and `errors`, and in the control name f_3.
 */
const FIELD: AddonModDataFieldRecord = { id: 3, dataid: 1, type: 'text', name: 'Title', required: true };
const entryWith = (content: string) => ({ id: 7, contents: { 3: { content } } }) as unknown as AddonModDataEntryRecord;

/**
 * The text comes from a function so that it is built after the login, not while the arguments are
 * evaluated.
 */
async function show(getText: () => string, data: Partial<AddonModDataTemplateData>) {
  await useLoggedInSite();
  const fixture = TestBed.createComponent(AddonModDataTemplateComponent);
  const element = fixture.nativeElement as HTMLElement;
  document.body.append(element);
  // Replaces the whole data object, so a test must pass its form and contents again. Without a
  // text, the component updates its existing elements instead of building new ones.
  const set = (inputs: { text?: string; data: Partial<AddonModDataTemplateData> }): void => {
    if (inputs.text) fixture.componentRef.setInput('text', inputs.text);
    fixture.componentRef.setInput('data', {
      database: { id: 1, coursemodule: 2 },
      fields: { 3: FIELD },
      ...inputs.data,
    });
  };
  set({ text: getText(), data });
  fixture.autoDetectChanges();
  return { element, set };
}

test('shows fields in a text in which nothing runs', async () => {
  const place = () => writePlaceholder({ element: 'field', field: 3, entry: 7, mode: AddonModDataRenderMode.SHOW });
  const { element, set } = await show(
    () =>
      `<p onclick="alert(1)" (click)="alert(2)">{{ 1 + 1 }} @if ${place()}</p><script>alert(3)</script><img src="x" onerror="alert(4)">`,
    { entries: { 7: entryWith('{{ 6 * 7 }} <b>') } },
  );
  // The braces in the text and in the entry stay as written. If they were compiled as a template,
  // 2 and 42 would appear instead.
  await vi.waitFor(() => expect(element.querySelector('p')?.textContent).toBe('{{ 1 + 1 }} @if {{ 6 * 7 }} <b>'));
  expect(element.querySelector('script, [onclick], [onerror]')).toBeNull();

  const field = element.querySelector('addon-mod-data-field-text');
  set({ data: { entries: { 7: entryWith('Newer') } } });
  await vi.waitFor(() => expect(element.querySelector('p')?.textContent).toBe('{{ 1 + 1 }} @if Newer'));
  // The same element must still be there, which shows that new data updates the component and
  // doesn't recreate it.
  expect(element.querySelector('addon-mod-data-field-text')).toBe(field);
});

test('the fields of a form bring their controls, and show what is wrong with them', async () => {
  const form: AddonModDataTemplateData['form'] = new FormRecord({});
  const contents = { 3: { content: 'Old' } };
  const { element, set } = await show(
    () => writePlaceholder({ element: 'field', field: 3, mode: AddonModDataRenderMode.EDIT }),
    { form, contents },
  );
  await vi.waitFor(() => expect(form.value).toEqual({ f_3: 'Old' }));
  // Stands for what the user types. The data set next still has the old content 'Old', which must
  // not overwrite it.
  form.setValue({ f_3: 'New' });
  set({ data: { form, contents, errors: { 3: 'Too short' } } });
  await vi.waitFor(() =>
    expect(element.querySelector('.has-errors .addon-data-error')?.textContent).toContain('Too short'),
  );
  expect(form.value).toEqual({ f_3: 'New' });
});

test('an entry without a date doesn’t get today’s when something else is changed', async () => {
  const form: AddonModDataTemplateData['form'] = new FormRecord({});
  await show(() => writePlaceholder({ element: 'field', field: 3, mode: AddonModDataRenderMode.EDIT }), {
    form,
    fields: { 3: { ...FIELD, type: 'date' } },
    contents: { 3: { recordid: 7, content: '' } as AddonModDataEntryContent },
  });
  // The control must exist and keep the empty content. A date filled in here would be saved along
  // with a change to another field.
  await vi.waitFor(() => expect(form.value).toEqual({ f_3: '' }));
});

test('a text that is no HTML is shown as it was written', async () => {
  const fields = { 3: { ...FIELD, type: 'textarea' } };
  const data = (content1: string, content: string) => ({
    fields,
    entries: { 7: { id: 7, contents: { 3: { content, content1 } } } as unknown as AddonModDataEntryRecord },
  });
  const { element, set } = await show(
    () => writePlaceholder({ element: 'field', field: 3, entry: 7, mode: AddonModDataRenderMode.SHOW }),
    { fields },
  );
  // Each pair is a value for `content1` and a text. Line breaks, '#' and '<b' must survive,
  // although HTML would collapse the breaks and read '<b' as a tag.
  for (const [format, text] of [
    ['2', 'If a<b, then\nstop >'],
    ['4', '# Fish\n- dry'],
    ['0', 'Fish\ndry'],
  ]) {
    set({ data: data(format, text) });
    await vi.waitFor(() => expect(element.querySelector<HTMLElement>('core-format-text')?.innerText.trim()).toBe(text));
  }
});
