import type {
  AddonModDataAccessInfo, AddonModDataContents, AddonModDataDatabaseRecord, AddonModDataEntryContent, AddonModDataEntryRecord,
  AddonModDataFieldRecord, AddonModDataForm, AddonModDataFormValues,
} from '../../types';

/** What the elements in a template show, or fill. */
export interface AddonModDataTemplateData {
  database: AddonModDataDatabaseRecord;
  /** By id. */
  fields: Record<number, AddonModDataFieldRecord | undefined>;

  // For entries that are shown.
  /** By id. */
  entries?: Record<number, AddonModDataEntryRecord | undefined>;
  access?: AddonModDataAccessInfo;
  /** Of the activity. */
  title?: string;
  /** The chosen group. */
  group?: number;
  gotoEntry?(entryId: number): void;

  // For forms.
  form?: AddonModDataForm;
  contents?: AddonModDataContents;
  /** Why the site did not accept a field, by the field's id. */
  errors?: Record<number, string | undefined>;
  searchFields?: AddonModDataFormValues;
  onFieldInit?(content: AddonModDataEntryContent): void;
}
