/** In display order; the first is the default. The app sends the name, and the server accepts no other. */
export const BAGIS_KURUMLARI = [
  { id: 'turk-kizilay', name: 'Turk Kizilay' },
  { id: 'ifrc', name: 'International Federation of Red Cross and Red Crescent' },
  { id: 'unicef', name: 'UNICEF' },
  { id: 'wfp', name: 'World Food Programme' },
  { id: 'save-the-children', name: 'Save the Children' },
  { id: 'msf', name: 'Doctors Without Borders' },
  { id: 'feeding-america', name: 'Feeding America' },
  { id: 'islamic-relief', name: 'Islamic Relief' },
] as const;

export const getVarsayilanBagisKurumu = () => BAGIS_KURUMLARI[0];
