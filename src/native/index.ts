import './bridge';
