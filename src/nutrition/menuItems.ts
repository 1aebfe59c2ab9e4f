export type MenuSection = keyof typeof table;

export const FOOD_CATEGORY_LABEL_KEYS = {
  meyve: 'hungry.categories.fruit',
  sut: 'hungry.categories.milk',
  protein: 'hungry.categories.protein',
  kuruyemis: 'hungry.categories.nuts',
  sebze: 'hungry.categories.vegetable',
  tam_tahil: 'hungry.categories.wholeGrain',
  icecek: 'hungry.categories.beverage',
  fast_food: 'hungry.categories.fastFood',
  tatli: 'hungry.categories.dessert',
  atistirmalik: 'hungry.categories.snack',
} as const;

export type FoodCategory = keyof typeof FOOD_CATEGORY_LABEL_KEYS;

/** A dish or drink of the built-in menu. */
export interface HungryMenuItem {
  /** Also the last part of its title's key: `hungry.foods.<id>`. */
  id: string;
  /** Turkish, in plain letters, as logged meals carry it. */
  title: string;
  /** kcal of one serving. */
  calories: number;
  emoji: string;
  categoryKey: FoodCategory;
  menuSection: MenuSection;
}

type Row = [id: string, title: string, calories: number, emoji: string, categoryKey: FoodCategory];

const table = {
  breakfasts: [
    ['menu-menemen', 'Menemen', 245, '🍳', 'protein'],
    ['menu-haslanmis-yumurta', 'Haslanmis Yumurta', 78, '🥚', 'protein'],
    ['menu-omlet', 'Peynirli Omlet', 210, '🍳', 'protein'],
    ['menu-kahvalti-tabagi', 'Kahvalti Tabagi', 420, '🧀', 'protein'],
    ['menu-avokado-toast', 'Avokadolu Toast', 260, '🥑', 'tam_tahil'],
    ['menu-pankek', 'Pankek', 310, '🥞', 'tatli'],
    ['menu-yulaf-kase', 'Yulaf Kasesi', 230, '🥣', 'tam_tahil'],
    ['menu-gozleme', 'Peynirli Gozleme', 330, '🫓', 'tam_tahil'],
  ],
  snacks: [
    ['menu-kraker', 'Tuzlu Kraker', 120, '🥨', 'atistirmalik'],
    ['menu-galeta', 'Galeta', 95, '🥖', 'atistirmalik'],
    ['menu-peynirli-sandvic', 'Peynirli Sandvic', 240, '🥪', 'atistirmalik'],
    ['menu-ton-balikli-sandvic', 'Ton Balikli Sandvic', 285, '🥪', 'atistirmalik'],
    ['menu-tost', 'Kasarli Tost', 310, '🥪', 'atistirmalik'],
    ['menu-simit', 'Simit', 272, '🥯', 'atistirmalik'],
    ['menu-ayran', 'Ayran', 68, '🥛', 'icecek'],
    ['menu-kahve', 'Sutlu Kahve', 85, '☕', 'icecek'],
    ['menu-smoothie', 'Meyveli Smoothie', 180, '🧃', 'icecek'],
    ['menu-granola', 'Granola Bar', 145, '🍫', 'atistirmalik'],
    ['menu-misir', 'Patlamis Misir', 106, '🍿', 'atistirmalik'],
    ['menu-yogurt-bowl', 'Yogurt Bowl', 190, '🥣', 'sut'],
  ],
  mainCourses: [
    ['menu-kebap', 'Adana Kebap', 620, '🍢', 'protein'],
    ['menu-iskender', 'Iskender', 780, '🥙', 'protein'],
    ['menu-pizza-margherita', 'Pizza Margherita', 560, '🍕', 'fast_food'],
    ['menu-pizza-karisik', 'Karisik Pizza', 690, '🍕', 'fast_food'],
    ['menu-hamburger-buyuk', 'Buyuk Hamburger', 540, '🍔', 'fast_food'],
    ['menu-cheeseburger', 'Cheeseburger', 480, '🍔', 'fast_food'],
    ['menu-patates', 'Patates Kizartmasi', 312, '🍟', 'fast_food'],
    ['menu-kofte', 'Izgara Kofte', 430, '🍽️', 'protein'],
    ['menu-tavuk-izgara', 'Izgara Tavuk', 330, '🍗', 'protein'],
    ['menu-tavuk-doner', 'Tavuk Doner', 455, '🌯', 'protein'],
    ['menu-balik-izgara', 'Izgara Balik', 290, '🐟', 'protein'],
    ['menu-somon-tabak', 'Somon Tabak', 420, '🍣', 'protein'],
    ['menu-makarna', 'Penne Alfredo', 510, '🍝', 'tam_tahil'],
    ['menu-lahmacun', 'Lahmacun', 220, '🥙', 'fast_food'],
  ],
  soups: [
    ['menu-mercimek-corba', 'Mercimek Corbasi', 160, '🍲', 'protein'],
    ['menu-ezogelin', 'Ezogelin Corbasi', 170, '🍲', 'protein'],
    ['menu-yayla', 'Yayla Corbasi', 150, '🍲', 'sut'],
    ['menu-tarhana', 'Tarhana Corbasi', 145, '🍲', 'tam_tahil'],
    ['menu-domates-corba', 'Domates Corbasi', 135, '🍅', 'sebze'],
    ['menu-tavuk-corba', 'Tavuk Corbasi', 190, '🍗', 'protein'],
    ['menu-sebze-corba', 'Sebze Corbasi', 120, '🥣', 'sebze'],
  ],
  salads: [
    ['menu-akdeniz-salata', 'Akdeniz Salata', 180, '🥗', 'sebze'],
    ['menu-sezar-salata', 'Sezar Salata', 260, '🥗', 'sebze'],
    ['menu-ton-balikli-salata', 'Ton Balikli Salata', 290, '🥗', 'protein'],
    ['menu-tavuklu-salata', 'Tavuklu Salata', 310, '🥗', 'protein'],
    ['menu-gavurdagi', 'Gavurdagi Salata', 170, '🍅', 'sebze'],
    ['menu-mevsim-salata', 'Mevsim Salata', 140, '🥬', 'sebze'],
  ],
  fruits: [
    ['menu-elma', 'Elma', 52, '🍎', 'meyve'],
    ['menu-muz', 'Muz', 89, '🍌', 'meyve'],
    ['menu-portakal', 'Portakal', 47, '🍊', 'meyve'],
    ['menu-cilek', 'Cilek', 32, '🍓', 'meyve'],
    ['menu-karpuz', 'Karpuz', 86, '🍉', 'meyve'],
    ['menu-kavun', 'Kavun', 60, '🍈', 'meyve'],
    ['menu-ananas', 'Ananas', 82, '🍍', 'meyve'],
    ['menu-armut', 'Armut', 57, '🍐', 'meyve'],
    ['menu-kivi', 'Kivi', 61, '🥝', 'meyve'],
    ['menu-uzum', 'Uzum', 67, '🍇', 'meyve'],
    ['menu-seftali', 'Seftali', 59, '🍑', 'meyve'],
    ['menu-nar', 'Nar', 83, '🍎', 'meyve'],
  ],
  nuts: [
    ['menu-badem', 'Badem', 164, '🥜', 'kuruyemis'],
    ['menu-ceviz', 'Ceviz', 185, '🌰', 'kuruyemis'],
    ['menu-findik', 'Findik', 178, '🌰', 'kuruyemis'],
    ['menu-fistik', 'Antep Fistigi', 159, '🥜', 'kuruyemis'],
    ['menu-kaju', 'Kaju', 157, '🥜', 'kuruyemis'],
    ['menu-leblebi', 'Leblebi', 120, '🫘', 'kuruyemis'],
    ['menu-kabak-cekirdegi', 'Kabak Cekirdegi', 126, '🌻', 'kuruyemis'],
    ['menu-aycekirdegi', 'Ay Cekirdegi', 128, '🌻', 'kuruyemis'],
  ],
  desserts: [
    ['menu-baklava', 'Baklava', 334, '🍯', 'tatli'],
    ['menu-kazandibi', 'Kazandibi', 220, '🍮', 'tatli'],
    ['menu-sutlac', 'Sutlac', 215, '🍮', 'tatli'],
    ['menu-profiterol', 'Profiterol', 290, '🍫', 'tatli'],
    ['menu-cheesecake', 'Cheesecake', 321, '🍰', 'tatli'],
    ['menu-tiramisu', 'Tiramisu', 305, '🍰', 'tatli'],
    ['menu-kunefe', 'Kunefe', 420, '🧀', 'tatli'],
    ['menu-dondurma-kase', 'Dondurma Kase', 207, '🍦', 'tatli'],
    ['menu-brownie', 'Brownie', 310, '🍫', 'tatli'],
    ['menu-waffle', 'Waffle', 390, '🧇', 'tatli'],
  ],
  drinks: [
    ['menu-limonata', 'Limonata', 120, '🍋', 'icecek'],
    ['menu-meyve-suyu', 'Meyve Suyu', 96, '🧃', 'icecek'],
    ['menu-kola', 'Kola', 140, '🥤', 'icecek'],
    ['menu-gazoz', 'Gazoz', 150, '🥤', 'icecek'],
    ['menu-milkshake', 'Milkshake', 320, '🥛', 'icecek'],
    ['menu-soguk-cay', 'Soguk Cay', 88, '🧋', 'icecek'],
    ['menu-kefir-icecek', 'Kefir', 60, '🥛', 'icecek'],
    ['menu-enerji-icecegi', 'Enerji Icecegi', 114, '⚡', 'icecek'],
  ],
} satisfies Record<string, Row[]>;

/** In the order in which the sections are shown. */
export const MENU_SECTION_KEYS = Object.keys(table) as MenuSection[];

export const HUNGRY_MENU_ITEMS: readonly HungryMenuItem[] = MENU_SECTION_KEYS.flatMap((menuSection) =>
  (table[menuSection] as Row[]).map(([id, title, calories, emoji, categoryKey]) => ({
    id,
    title,
    calories,
    emoji,
    categoryKey,
    menuSection,
  })),
);

/** A stored food whose amount is this prefix and a section's key is an administrator's addition to the menu. */
export const MENU_SECTION_PREFIX = 'menu-section:';

export function resolveStoredMenuSectionKey(amount: string | undefined): MenuSection | null {
  const text = (amount ?? '').trim();
  const key = text.startsWith(MENU_SECTION_PREFIX) && text.slice(MENU_SECTION_PREFIX.length).trim();
  return MENU_SECTION_KEYS.find((section) => section === key) ?? null;
}
