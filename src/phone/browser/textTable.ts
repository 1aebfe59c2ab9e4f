import { openTable } from './database.ts';

/** All that the app stores. A page of version 1 would change texts and leave their stamps. */
export const openTextTable = () => openTable('velmora', 'texts', 2);
