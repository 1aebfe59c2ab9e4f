/*
 * Reads and saves the menu foods that an admin adds. They lie among the other food records and
 * carry their section in `amount` behind a prefix, by which they are found again.
 */
import { type FoodRecord, getFoodRecords, saveFoodRecord } from '../../core/records/nutrition/foods.ts';
import { createId } from '../../core/store/json.ts';
import { MENU_SECTION_PREFIX, type MenuSection, resolveStoredMenuSectionKey } from '../../nutrition/menuItems.ts';
import { DEMO_LOCAL_STORAGE_USER_ID } from '../../shared/demoUser.ts';

export const DEFAULT_SECTION: MenuSection = 'snacks';

/**
 * An `amount` from which no section can be resolved counts as snacks.
 */
export const sectionOf = ({ amount }: FoodRecord) => resolveStoredMenuSectionKey(amount) ?? DEFAULT_SECTION;

/**
 * `String` lets an `amount` that is not text be tested without throwing.
 */
export const loadAdminHungryFoods = async () =>
  (await getFoodRecords()).filter(
    ({ source, amount }) => source === 'admin' && String(amount).startsWith(MENU_SECTION_PREFIX),
  );

/** Its barcode is made up, so it is never sent to the server's catalogue. */
export const saveMenuFood = (name: string, calories: number, section: MenuSection) =>
  saveFoodRecord({
    barcode: createId('admin-hungry'),
    name,
    amount: MENU_SECTION_PREFIX + section,
    calories,
    fat: 0,
    sugar: 0,
    protein: 0,
    source: 'admin',
    userId: DEMO_LOCAL_STORAGE_USER_ID,
  });
