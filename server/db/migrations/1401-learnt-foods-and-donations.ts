import type { Db } from '../database.ts';

export async function up(db: Db) {
  await db.schema
    .createTable('learntFoods')
    .addColumn('id', 'text', (column) => column.primaryKey())
    .addColumn('foodSlug', 'text', (column) => column.notNull().unique())
    .addColumn('name', 'text', (column) => column.notNull())
    .addColumn('sampleCount', 'integer', (column) => column.notNull())
    .addColumn('averageCalories', 'double precision', (column) => column.notNull())
    .addColumn('averagePortionGrams', 'double precision', (column) => column.notNull())
    .addColumn('averageConfidence', 'double precision', (column) => column.notNull())
    .addColumn('latestNotes', 'text', (column) => column.notNull())
    .addColumn('latestIngredients', 'text', (column) => column.notNull())
    .addColumn('latestModel', 'text', (column) => column.notNull())
    .addColumn('createdAt', 'text', (column) => column.notNull())
    .addColumn('updatedAt', 'text', (column) => column.notNull())
    .addColumn('lastUsedAt', 'text', (column) => column.notNull())
    .execute();

  await db.schema
    .createTable('donations')
    .addColumn('id', 'text', (column) => column.primaryKey())
    .addColumn('donor', 'text', (column) => column.references('accounts.id').onDelete('set null'))
    .addColumn('checkoutId', 'text', (column) => column.notNull().unique())
    .addColumn('amountKurus', 'integer', (column) => column.notNull())
    .addColumn('charityName', 'text', (column) => column.notNull())
    .addColumn('status', 'text', (column) => column.notNull())
    .addColumn('createdAt', 'text', (column) => column.notNull())
    .addColumn('paidAt', 'text')
    .execute();
  await db.schema.createIndex('donationsByDonor').on('donations').column('donor').execute();
}
