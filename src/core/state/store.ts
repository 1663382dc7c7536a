import { combineReducers, configureStore } from '@reduxjs/toolkit';
import { useDispatch, useSelector } from 'react-redux';
import { connectLogging } from '@/core/support/logging';
import common from './commonSlice';
import locale from './localeSlice';
import session from './sessionSlice';
import theme from './themeSlice';
import user from './userSlice';

export const createRootReducer = () =>
  combineReducers({
    theme,
    auth: combineReducers({ session, user }),
    base: combineReducers({ common }),
    locale,
  });

export type RootState = ReturnType<ReturnType<typeof createRootReducer>>;

export const store = configureStore({
  reducer: createRootReducer(),
  // These checks walk through every record of the model at each dispatch.
  middleware: (defaults) => defaults({ immutableCheck: false, serializableCheck: false }),
  devTools: false,
});

connectLogging(() => store.getState().base.common.userLoggingMode);

export const useAppSelector = useSelector.withTypes<RootState>();
export const useAppDispatch = useDispatch.withTypes<typeof store.dispatch>();

/** The working copy of the model that is on show, as it stands now. */
export const activeModel = () => store.getState().base.common.modelInfo;
