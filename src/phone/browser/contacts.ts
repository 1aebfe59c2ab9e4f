import type { VelmoraContacts } from '../contract.ts';

interface ContactPicker {
  select(fields: string[]): Promise<{ name?: string[]; tel?: string[] }[]>;
}

/** The Contact Picker API, which only Chrome on Android has. */
export const contacts: VelmoraContacts = {
  async pickPhoneContact() {
    const [picked] = await (navigator as Navigator & { contacts: ContactPicker }).contacts.select(['name', 'tel']);
    return picked ? { name: picked.name?.[0], phone: picked.tel?.[0] } : null;
  },
};
