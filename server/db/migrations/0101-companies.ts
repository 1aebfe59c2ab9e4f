import type { Db } from '../database.ts';

export async function up(db: Db) {
  await db.schema
    .createTable('companies')
    .addColumn('id', 'text', (column) => column.primaryKey())
    .addColumn('nameKey', 'text', (column) => column.notNull())
    .addColumn('sirket_adi', 'text', (column) => column.notNull())
    .addColumn('vergi_no', 'text', (column) => column.notNull())
    .addColumn('yetkili_ad_soyad', 'text', (column) => column.notNull())
    .addColumn('yetkili_email', 'text', (column) => column.notNull())
    .addColumn('yetkili_telefon', 'text', (column) => column.notNull())
    .addColumn('adres', 'text', (column) => column.notNull())
    .addColumn('calisan_sayisi', 'integer', (column) => column.notNull())
    .addColumn('created_at', 'text', (column) => column.notNull())
    .addUniqueConstraint('companyOnce', ['yetkili_email', 'nameKey'])
    .execute();
  await db.schema.createIndex('accountsOfCompany').on('accounts').column('companyId').execute();

  await db.schema
    .createTable('invitations')
    .addColumn('id', 'text', (column) => column.primaryKey())
    .addColumn('companyId', 'text', (column) => column.notNull().references('companies.id').onDelete('cascade'))
    .addColumn('kod', 'text', (column) => column.notNull().unique())
    .addColumn('adSoyad', 'text', (column) => column.notNull())
    .addColumn('email', 'text', (column) => column.notNull())
    .addColumn('departman', 'text')
    .addColumn('created_at', 'text', (column) => column.notNull())
    .addColumn('endsAt', 'text', (column) => column.notNull())
    .addColumn('redeemed_at', 'text')
    .execute();
  await db.schema.createIndex('invitationsOfCompany').on('invitations').columns(['companyId', 'created_at']).execute();
}
