import type { ParamListBase } from '@react-navigation/core';

declare global {
  namespace ReactNavigation {
    /** Routes are opened by name from every room; the table in `app/shell` knows them. */
    interface RootParamList extends ParamListBase {}
  }
}
